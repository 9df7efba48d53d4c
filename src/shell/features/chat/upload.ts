import type { Http } from '../../core/server/http.ts';

export interface Upload {
  chat: { _id: string };
  files: readonly File[];
  textContent?: string;
  /** Without one the server goes by the files. */
  type?: string;
  uuid: string;
}

/** The server makes a message of it, and delivers that to the author too. */
export function upload(
  http: Pick<Http, 'call'>,
  { chat, files, textContent = '', type, uuid }: Upload,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
) {
  const body = new FormData();
  for (const [place, file] of files.entries()) body.append(`file[${place}]`, file, file.name);
  body.append('textContent', textContent);
  if (type) body.append('type', type);
  body.append('uuid', uuid);
  return http.call('POST /api/chats/:id/messages/attachment', { id: chat._id, body, signal, onProgress });
}
