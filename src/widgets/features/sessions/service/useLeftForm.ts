import { useLayoutEffect } from 'react';

import { useWidgets } from '../../../app/useWidgets.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';

const FORM = 'PROVIDE_SERVICE';

/** A colleague may call while somebody fills in the form: afterwards it is as they left it. */
export function useLeftForm(): void {
  const { bookmarks, widgetsStore } = useWidgets();
  useLayoutEffect(() => {
    const { dispatch, getState, subscribe } = widgetsStore;
    const { action, of } = remoteServiceSlice;
    const left = bookmarks.find(FORM)?.view;
    if (left) dispatch(action('REMOTE_SERVICE/FORM_RESTORED', left));
    let known = of(getState());
    return subscribe(() => {
      const form = of(getState());
      // A sign-out changes the store, too, and has just made the shell forget the form.
      if (form === known) return;
      known = form;
      const { provideInformation, customer, link, callInformation, invitations, pending } = form;
      const view = { provideInformation, customer, link, callInformation, invitations, pending };
      bookmarks.keep(FORM, { view });
    });
  }, [bookmarks, widgetsStore]);
}
