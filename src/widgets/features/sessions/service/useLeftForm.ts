import { useLayoutEffect } from 'react';

import { useWidgets } from '../../../app/useWidgets.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';

const FORM = 'PROVIDE_SERVICE';

/**
 * A colleague may call while somebody fills in the form: afterwards it is as they left it. Notes also outlive the page,
 * with the number for which they are meant.
 */
export function useLeftForm(): void {
  const { bookmarks, keptWork, widgetsStore } = useWidgets();
  useLayoutEffect(() => {
    const { dispatch, getState, subscribe } = widgetsStore;
    const { action, of } = remoteServiceSlice;
    const left = bookmarks.find(FORM)?.view ?? keptWork.find(FORM);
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
      // Without the guests: much later, a session for somebody else would invite them.
      const work = { provideInformation, customer, link, callInformation };
      if (Object.values(callInformation).join('').trim()) keptWork.keep(FORM, work);
      else keptWork.drop(FORM);
    });
  }, [bookmarks, keptWork, widgetsStore]);
}
