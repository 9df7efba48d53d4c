import { codeInTime, insistOn } from '../../../shared/loadCode.ts';
import { state, type Readable } from '../../../shared/state.ts';
import { fillText, type KnownKey, type ReadText } from '../../../shared/texts/texts.ts';
import type english from '../../texts/en.json';

/** The current language's texts. Those that the first pages need come first, the others with the first code that may need them. */
export interface Texts {
  /** Values go by name: `t(key, { name })` fills `{{name}}`. A text that has yet to come is empty. */
  t: ReadText<typeof english>;
  language: Readable<string>;
  /** Changes whenever texts have come: screens draw again. */
  table: Readable<object>;
  /**
   * Switches when the table has arrived, so no text is ever missing meanwhile. Answers false when a later request
   * overtook this one, and rejects when the table doesn't come; the texts then stay as they were.
   */
  use(code: string): Promise<boolean>;
  /** Resolves when every text is there. */
  whole(): Promise<void>;
}

export type TextKey = keyof typeof english;

/** A text that is shown by `t`: a key of the table, or a sentence that stands as it is. */
export type TextOrKey<Text extends string> = Text extends `${string} ${string}`
  ? Text
  : KnownKey<typeof english, Text>;

declare module '../../../ui/kit.ts' {
  interface AppTexts {
    shell: typeof english;
  }
}

type Table = Record<string, string>;
type Part = 'first' | 'later';

const files = {
  first: import.meta.glob<Table>('../../texts/*.json', { import: 'default', query: '?first' }),
  later: import.meta.glob<Table>('../../texts/*.json', { import: 'default', query: '?later' }),
};

/** An unknown language reads the English texts. The build fills the gaps of a table with them, too. */
const loadTable = (code: string, part: Part) =>
  codeInTime(insistOn(files[part][`../../texts/${code}.json`] ?? files[part]['../../texts/en.json']!));

const ASK_AGAIN = 5000;

export function createTexts(load: (code: string, part: Part) => Promise<Table> = loadTable): Texts {
  const language = state('en');
  const table = state<Table>({});
  let begin = () => {};
  const begun = new Promise<void>((resolve) => (begin = resolve));
  let latest = 0;
  let isWhole = false;
  let rest: Promise<void> | undefined;

  async function loadRest(): Promise<void> {
    await begun;
    const code = language.get();
    const later = await load(code, 'later');
    if (code !== language.get()) return loadRest();
    isWhole = true;
    table.set({ ...later, ...table.get() });
  }

  function whole() {
    rest ??= loadRest().catch((error: unknown) => {
      // The screen is drawn again, and so asks for its texts again.
      setTimeout(() => {
        rest = undefined;
        table.set({ ...table.get() });
      }, ASK_AGAIN);
      throw error;
    });
    return rest;
  }

  return {
    language,
    table,
    whole,
    t(key, parameters) {
      const text = table.get()[key];
      if (text !== undefined) return fillText(text, parameters);
      // Not every text that is shown is one of the table.
      if (isWhole || !key || /\s/.test(key)) return key;
      whole().catch(() => {});
      return '';
    },
    async use(code) {
      const request = ++latest;
      const needsAll = isWhole;
      const parts = await Promise.all([load(code, 'first'), needsAll && load(code, 'later')]);
      if (request !== latest) return false;
      if (!needsAll) rest = undefined;
      isWhole = needsAll;
      table.set(Object.assign({}, ...parts));
      language.set(code);
      begin();
      return true;
    },
  };
}
