import '../viewer/pdfPage/library.ts';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

export async function countPages(address: string): Promise<number> {
  const loading = getDocument({ url: address, isEvalSupported: false });
  try {
    return (await loading.promise).numPages;
  } finally {
    void loading.destroy();
  }
}
