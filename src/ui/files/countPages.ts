import { openDocument } from '../viewer/pdfPage/openDocument.ts';

export async function countPages(address: string, shipped: string): Promise<number> {
  const life = new AbortController();
  try {
    return (await openDocument(address, shipped, { signal: life.signal })).numPages;
  } finally {
    life.abort();
  }
}
