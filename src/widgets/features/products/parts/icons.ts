import type { Widgets } from '../../../app/widgets.ts';

/** The texts of the icons' files, each fetched once. One that failed reads as empty, and is asked for again later. */
export function createIcons({ restClient }: Pick<Widgets, 'restClient'>) {
  const texts = new Map<string, Promise<string>>();

  async function fetchText(id: string): Promise<string> {
    try {
      const file = await restClient.call('GET /api/files/get/:id', { id, responseType: 'blob' });
      return await file.text();
    } catch (error) {
      console.error(error);
      texts.delete(id);
      return '';
    }
  }

  return {
    textOf(id: string): Promise<string> {
      const text = texts.get(id) ?? fetchText(id);
      texts.set(id, text);
      return text;
    },
  };
}
