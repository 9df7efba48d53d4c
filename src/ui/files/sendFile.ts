import type { FileRecord } from '../../protocol/files.ts';

/** A line that carries nothing for so long is lost. */
const PATIENCE = 60_000;

interface Sending {
  url: string;
  token: string | null;
  additionalMetadata?: object;
  signal: AbortSignal;
  onProgress(percent: number): void;
}

/** Stores a file on the server. Rejects when it was refused or the connection broke. */
export function sendFile(file: File, sending: Sending): Promise<FileRecord> {
  const { url, token, additionalMetadata, signal, onProgress } = sending;
  const form = new FormData();
  form.append('file', file);
  form.append('sendFile', 'true');
  if (additionalMetadata) form.append('additionalMetadata', JSON.stringify(additionalMetadata));

  return new Promise((resolve, reject) => {
    signal.throwIfAborted();
    // `fetch` cannot tell how much has been sent.
    const request = new XMLHttpRequest();
    const end = () => request.abort();
    let limit = setTimeout(end, PATIENCE);
    signal.addEventListener('abort', end);

    request.upload.addEventListener('progress', ({ loaded, total }) => {
      clearTimeout(limit);
      limit = setTimeout(end, PATIENCE);
      onProgress((loaded / total) * 100);
    });
    request.addEventListener('loadend', () => {
      clearTimeout(limit);
      signal.removeEventListener('abort', end);
      const record: FileRecord | null = request.response;
      if (request.status < 400 && record?._id) resolve(record);
      else reject(new Error(`The upload ended with status ${request.status}.`));
    });

    request.open('POST', url);
    request.responseType = 'json';
    request.setRequestHeader('authorization', `Bearer ${token}`);
    request.setRequestHeader('X-Requested-With', 'XMLHttpRequest');
    request.send(form);
  });
}
