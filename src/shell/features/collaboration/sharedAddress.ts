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

/**
 * What to load for an address that another member chose: nothing unless it is http or https, and with the service
 * token only on the own server.
 */
export function addressToLoad(address: unknown, server: string, serviceToken?: string | null) {
  const url = parse(address);
  if (url && serviceToken && isOnServer(url, server)) url.searchParams.set('service_token', serviceToken);
  return url?.href;
}
