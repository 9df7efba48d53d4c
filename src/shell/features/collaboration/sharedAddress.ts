/** The address at which the members of a call load a file that was shared into it. */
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
  /**
   * The host of the server, if it is another than this client's. Nothing is loaded from it before the person agrees.
   */
  elsewhere?: string;
}

interface Own {
  server: string;
  callID: string | null;
  serviceToken?: string | null;
}

/** With encoded slashes an address could leave the folder, on a server that decodes them. */
const HIDDEN_SLASH = /%(?:2f|5c)/i;

/**
 * The address at which to load something that another member has shared. From this client's server only files and
 * snapshots are loaded, with the service token. Members may know the server under different names, so the call's own
 * files are loaded from it whatever the host says.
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
