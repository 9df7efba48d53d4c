import { createTheme, type Theme, type ThemeOptions } from '@mui/material/styles';
import type { MouseEvent } from 'react';

import type { ThemeRecord } from '../../shared/theme.ts';
import { takenByCall } from '../takenByCall.ts';

type Components = Record<string, { defaultProps?: object } | undefined>;

/** A press beside an open list only closes it. The microphone of a call takes the press, too. */
function passOn({ clientX, clientY, currentTarget }: MouseEvent<HTMLElement>) {
  const list = currentTarget.parentElement;
  const below = document.elementsFromPoint(clientX, clientY).find((element) => !list?.contains(element));
  below?.closest<HTMLElement>('.is-lasting')?.click();
}

/** A list or a calendar ends where the strip of a call begins, also once the phone is turned. */
function endAtCall(backdrop: HTMLElement | null) {
  if (!backdrop) return;
  const measure = () => {
    const { right, bottom } = takenByCall();
    backdrop.parentElement!.style.padding = `0 ${right}px ${bottom}px 0`;
  };
  // The observer waits until the list is drawn. A press may come before that.
  measure();
  new ResizeObserver(measure).observe(backdrop);
}

const besideCall = { defaultProps: { slotProps: { backdrop: { onClick: passOn, ref: endAtCall } } } };

const sharing = {
  components: {
    /** The control kit's lists and drawers keep the focus, but let a dialog have it that opens above them. */
    MuiModal: { defaultProps: { disableEnforceFocus: true } },
    MuiMenuItem: { defaultProps: { 'vuzix-focus': 'true' } },
    MuiPopover: besideCall,
    MuiDialog: besideCall,
    MuiDrawer: besideCall,
  },
};

/**
 * The control kit's theme made of a theme record and the kit's own texts in the current language (`locale`).
 * The record is shared between the shell and its frames: it's read, never changed.
 */
export function buildTheme(record?: ThemeRecord, locale: ThemeOptions = {}): Theme {
  if (!record) return createTheme(locale, sharing);
  const options: ThemeOptions = { ...record };
  if (!options.components || !locale.components) return createTheme(options, sharing);

  const components: Components = { ...(options.components as Components) };
  for (const [name, texts] of Object.entries(locale.components as Components)) {
    const own = components[name];
    components[name] = { ...texts, ...own, defaultProps: { ...texts?.defaultProps, ...own?.defaultProps } };
  }
  return createTheme({ ...options, components: components as ThemeOptions['components'] }, sharing);
}
