import { isWriting } from '../../../../ui/dialogs/focusedControl.ts';
import { isCallSmall } from '../../../core/isSmallScreen.ts';
import type { Layout } from '../../../core/overlays/layout.ts';

/**
 * Whether a shared tool would cover a sentence that somebody is writing on a small screen. It then opens above what they
 * write in, and waits for their wish to see it.
 */
export const waitsForWriter = (platform: Parameters<typeof isCallSmall>[0]) =>
  isCallSmall(platform) && isWriting();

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
