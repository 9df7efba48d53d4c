import './library.ts';
import { getDocument, ResponseException } from 'pdfjs-dist/legacy/build/pdf.mjs';

import { readRefused } from '../../../shared/requests/refusedFiles.ts';

interface Reading {
  /** Another host than the server's own learns nothing of this browser. */
  isElsewhere?: boolean;
  onProgress?(progress: { loaded: number; total?: number }): void;
  /** Ends the reading, and the document. */
  signal?: AbortSignal;
}

/** `shipped` is the folder of the files that the library fetches when a document needs them. */
export function openDocument(
  url: string,
  shipped: string,
  { isElsewhere = false, onProgress, signal }: Reading = {},
) {
  const resources = import.meta.env.DEV ? new URL('/node_modules/pdfjs-dist/', location.href).href : shipped;
  const load = (withCredentials: boolean, data?: Uint8Array) => {
    const loading = getDocument({
      ...(data ? { data } : { url }),
      withCredentials,
      cMapUrl: `${resources}cmaps/`,
      iccUrl: `${resources}iccs/`,
      standardFontDataUrl: `${resources}standard_fonts/`,
      wasmUrl: `${resources}wasm/`,
      isEvalSupported: false,
      enableHWA: true,
    });
    if (onProgress) loading.onProgress = onProgress;
    signal?.addEventListener('abort', () => void loading.destroy());
    return loading.promise;
  };
  if (isElsewhere) return load(false);
  // An app's pages lie elsewhere than its server, which may answer them only when no cookies come along.
  const isFromOwnPage = new URL(url, location.href).origin === location.origin;
  return load(true)
    .catch((error: unknown) => {
      const isUnread = error instanceof Error && error.name !== 'PasswordException';
      if (isFromOwnPage || signal?.aborted || !isUnread) throw error;
      return load(false);
    })
    .catch(async (error: unknown) => {
      if (isFromOwnPage || signal?.aborted || !isRefusal(error)) throw error;
      return load(false, await bytesOf(url));
    });
}

const isRefusal = (error: unknown) => error instanceof ResponseException && error.status === 401;

// Another window's bytes are no bytes to the library.
const bytesOf = async (url: string) => new Uint8Array(await (await readRefused(url)).arrayBuffer());
