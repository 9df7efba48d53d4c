import './library.ts';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** `shipped` is the folder of the files that the library fetches when a document needs them. */
export function openDocument(url: string, shipped: string, withCredentials = true) {
  const resources = import.meta.env.DEV ? new URL('/node_modules/pdfjs-dist/', location.href).href : shipped;
  return getDocument({
    url,
    withCredentials,
    cMapUrl: `${resources}cmaps/`,
    iccUrl: `${resources}iccs/`,
    standardFontDataUrl: `${resources}standard_fonts/`,
    wasmUrl: `${resources}wasm/`,
    isEvalSupported: false,
    enableHWA: true,
  });
}
