import { state, type State } from '../../../../shared/state.ts';
import type { Shell } from '../../../core/shell.ts';

export interface Written {
  text: string;
  files: readonly File[];
  isDropZoneVisible: boolean;
}

export const EMPTY: Written = { text: '', files: [], isDropZoneVisible: false };

/** What is being written in each chat. It is there again whenever the chat opens. */
export function createDrafts({ broadcasts, keptWork }: Pick<Shell, 'broadcasts' | 'keptWork'>) {
  const drafts = new Map<string, State<Written>>();
  broadcasts.on('AUTH:RESET', () => drafts.clear());

  function of(chat: string) {
    const known = drafts.get(chat);
    if (known) return known;
    const name = `chat ${chat}`;
    const draft = state<Written>({ ...EMPTY, ...keptWork.find<Written>(name) });
    draft.watch(() => {
      const { text, files } = draft.get();
      if (text.trim() || files.length > 0) keptWork.keep(name, draft.get());
      else keptWork.drop(name);
    });
    drafts.set(chat, draft);
    return draft;
  }

  return {
    of,
    drop: (chat: string) => of(chat).set(EMPTY),
    /** Puts a message that was not sent back into the field, before what was written since. */
    giveBack(chat: string, { text, files }: Pick<Written, 'text' | 'files'>) {
      const since = of(chat).get();
      of(chat).set({
        text: [text, since.text].filter(Boolean).join('\n'),
        files: [...files, ...since.files],
        isDropZoneVisible: true,
      });
    },
  };
}
