import { loadCode } from '../../../shared/loadCode.ts';
import { state, type Readable } from '../../../shared/state.ts';
import { fillText, type ReadText } from '../../../shared/texts/texts.ts';
import type english from '../../texts/en.json';

/** The current language's texts. `t` draws at once; screens draw again on `changes`. */
export interface Texts {
  /** Values go by name: `t(key, { name })` fills `{{name}}`. */
  t: ReadText<typeof english>;
  language: Readable<string>;
  /**
   * Switches when the table has arrived, so no text is ever missing meanwhile. Answers false when a later request
   * overtook this one, and rejects when the table doesn't come; the texts then stay as they were.
   */
  use(code: string): Promise<boolean>;
}

declare module '../../../ui/kit.ts' {
  interface AppTexts {
    shell: typeof english;
  }
}

type Table = Record<string, string>;

const files = import.meta.glob<Table>('../../texts/*.json', { import: 'default' });

/** A language whose texts aren't written yet reads the English ones. The build fills a table's gaps with them too. */
const loadTable = (code: string) =>
  loadCode(files[`../../texts/${code}.json`] ?? files['../../texts/en.json']!);

export function createTexts(load: (code: string) => Promise<Table> = loadTable): Texts {
  const language = state('en');
  let table: Table = {};
  let latest = 0;

  return {
    language,
    t(key, parameters) {
      const text = table[key];
      return text === undefined ? key : fillText(text, parameters);
    },
    async use(code) {
      const request = ++latest;
      const wanted = await load(code);
      if (request !== latest) return false;
      table = wanted;
      language.set(code);
      return true;
    },
  };
}
