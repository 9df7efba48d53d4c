import type { Texts } from './texts.ts';

type Parameters = Record<string, unknown>;

export interface Translate {
  (key: string, parameters?: Parameters): Promise<string>;
  /** The texts by their keys. */
  (keys: string[], parameters?: Parameters): Promise<Record<string, string>>;
}

export function createTranslate(texts: Pick<Texts, 't' | 'whole'>): Translate {
  function translate(key: string, parameters?: Parameters): Promise<string>;
  function translate(keys: string[], parameters?: Parameters): Promise<Record<string, string>>;
  async function translate(keys: string | string[], parameters?: Parameters) {
    if (!keys?.length) throw new Error('There is nothing to translate.');
    await texts.whole();
    if (typeof keys === 'string') return texts.t(keys, parameters);
    return Object.fromEntries(keys.map((key) => [key, texts.t(key, parameters)]));
  }
  return translate;
}
