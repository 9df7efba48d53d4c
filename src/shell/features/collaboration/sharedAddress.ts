/** Where the members of a call load a file that was shared into it. */
export const sharedFileAddress = (server: string, callID: string, file: { _id: string; url?: string }) =>
  (file.url || `${server}/api/files/get/${file._id}`).replace('/get/', `/sharedFileInCall/${callID}/`);

export const snapshotAddress = (server: string, callID: string, filename: string) =>
  `${server}/api/snapshots/${callID}/${filename}`;

function parse(address: unknown): URL | undefined {
  try {
    const url = new URL(String(address));
    return url.protocol === 'http:' || url.protocol === 'https:' ? url : undefined;
  } catch {
    return undefined;
  }
}

export function isOnServer(address: unknown, server: string): boolean {
  const url = parse(address);
  return url !== undefined && url.origin === parse(server)?.origin;
}

export interface Source {
  address: string;
  /** Whose server it is, when it isn't the own one: nothing is asked of it before the person agrees. */
  elsewhere?: string;
}

interface Own {
  server: string;
  callID: string | null;
  serviceToken?: string | null;
}

/** Its slashes would lead a server that unpacks them out of the folder. */
const HIDDEN_SLASH = /%(?:2f|5c)/i;

/**
 * Where to load what another member has shared: of the own server only its files and snapshots, with the service token.
 * Members may know the server under different names, so the call's own files are there whatever the host says.
 */
export function sourceOf(shared: unknown, { server, callID, serviceToken }: Own): Source | undefined {
  const url = parse(shared);
  if (!url) return undefined;
  const [, file = ''] = /\/api\/((?:files|snapshots)\/.+)/.exec(url.pathname) ?? [];
  const folders = [`snapshots/${callID}/`, `files/sharedFileInCall/${callID}/`];
  const isOfCall = Boolean(callID) && folders.some((folder) => file.startsWith(folder));
  if (!isOfCall && !isOnServer(url, server)) return { address: url.href, elsewhere: url.host };
  if (!file || HIDDEN_SLASH.test(file)) return undefined;
  const own = new URL(`${server}/api/${file}${url.search}`);
  if (serviceToken) own.searchParams.set('service_token', serviceToken);
  return { address: own.href };
}
