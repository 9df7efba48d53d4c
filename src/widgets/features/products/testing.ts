/** For tests: the products' services before a server whose answers the test gives, in the order it likes. */
import { onTestFinished, vi } from 'vitest';

import type { Category } from '../../../protocol/products.ts';
import { startWidgets } from '../../app/testing.ts';

interface Asked {
  /** Such as "GET productCategory". */
  line: string;
  body: unknown;
  end(response: Response): void;
  lose(error: Error): void;
}

export function startEditing() {
  const asked: Asked[] = [];
  const open = new Set<Asked>();
  vi.stubGlobal('fetch', (address: string, { method, body }: RequestInit) => {
    const line = `${method} ${new URL(address).pathname.replace('/api/', '')}`;
    return new Promise<Response>((end, lose) => {
      const request = { line, body: typeof body === 'string' ? JSON.parse(body) : undefined, end, lose };
      asked.push(request);
      open.add(request);
    });
  });
  onTestFinished(() => void vi.unstubAllGlobals());

  const app = startWidgets();
  const kept = new Map<string, object>();
  app.handOver({
    keptWork: {
      names: () => [...kept.keys()],
      find: (name: string) => kept.get(name),
      keep: (name: string, work: object) => kept.set(name, work),
      drop: (name: string) => kept.delete(name),
    },
  });

  return {
    ...app,
    asked,
    /** What the shell keeps, by name. */
    kept,
    deletedFiles: () => asked.flatMap(({ line }) => /^DELETE files\/(.*)/.exec(line)?.[1] ?? []),
    /** Answers the oldest open request of that line; a number is a failure's status. */
    async answer(line: string, answer: object | number | 'lost' = {}): Promise<void> {
      const request = await vi.waitUntil(() => [...open].find((one) => one.line === line), { interval: 1 });
      open.delete(request);
      if (answer === 'lost') request.lose(new TypeError('Failed to fetch'));
      const isRefused = typeof answer === 'number';
      request.end(isRefused ? new Response('', { status: answer }) : Response.json(answer));
      // All that follows from it runs before the next task.
      await new Promise(setImmediate);
    },
  };
}

export const category = (_id: string, parentCategory: string | null = null): Category => ({
  _id,
  parentCategory,
  name: { en: _id },
  avatar: null,
});

export const file = (id: string) => ({ id, name: id, fileType: 'image' });
