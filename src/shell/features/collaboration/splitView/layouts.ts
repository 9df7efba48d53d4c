import type { Layout } from '../../../core/overlays/sight.ts';

export type Side = 'left' | 'right';

const ENDINGS: Record<Layout, { dialog: string; conference: string }> = {
  both: { dialog: '', conference: '' },
  dialog: { dialog: '-open', conference: '-closed' },
  conference: { dialog: '-closed', conference: '-open' },
};

/** The classes of the dialog's window and of the conference's host; `side` is the dialog's. */
export const classesOf = (layout: Layout, side: Side) => ({
  dialog: `split-support-dialog-${side}${ENDINGS[layout].dialog}`,
  conference: `split-support-conference-${side === 'left' ? 'right' : 'left'}${ENDINGS[layout].conference}`,
});
