import {
  enqueueSnackbar,
  SnackbarProvider,
  type CustomContentProps,
  type SnackbarProviderProps,
} from 'notistack';
import { useLayoutEffect, useRef, type Ref } from 'react';

import { Icon } from '../icons/Icon.tsx';
import type { Kit } from '../kit.ts';
import { placeToast } from './placeToast.ts';

import './notice.css';

const BOTTOM_CENTER = { vertical: 'bottom', horizontal: 'center' } as const;

const icons = { success: 'check_circle', error: 'error', warning: 'warning', info: 'info' };

function Snackbar(props: CustomContentProps & { ref?: Ref<HTMLDivElement> }) {
  const { ref, id, variant, message, action, anchorOrigin } = props;
  const words = useRef<HTMLSpanElement>(null);

  // The snackbars of one edge move together.
  useLayoutEffect(() => {
    const stack = words.current?.closest<HTMLElement>('.notistack-SnackbarContainer');
    if (stack) return placeToast(stack, anchorOrigin.vertical);
  }, [anchorOrigin.vertical]);

  return (
    <div ref={ref} role="alert" className={`notice is-${variant}`}>
      {variant !== 'default' && <Icon name={icons[variant]} />}
      <span ref={words}>{message}</span>
      {typeof action === 'function' ? action(id) : action}
    </div>
  );
}

const components = {
  default: Snackbar,
  success: Snackbar,
  error: Snackbar,
  warning: Snackbar,
  info: Snackbar,
};

/** Short messages, several at once, in the colours of the theme. Send them with `useSnackbar` of notistack. */
export function ThemedSnackbarProvider(props: SnackbarProviderProps) {
  return (
    <SnackbarProvider anchorOrigin={BOTTOM_CENTER} Components={components} preventDuplicate {...props} />
  );
}

/** The kit's `notify`, where there are snackbars. */
export const showSnackbar: Kit['notify'] = (text, variant, anchorOrigin = BOTTOM_CENTER) => {
  enqueueSnackbar(text, { variant, anchorOrigin });
};
