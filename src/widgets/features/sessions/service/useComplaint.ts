import { useKit } from '../../../../ui/kit.ts';
import { useTexts } from '../../../app/useWidgets.ts';

/** Says what is wrong with the form, by a key below "snackbarInformation". */
export function useComplaint() {
  const t = useTexts();
  const { notify } = useKit();
  return (key: string) => notify(t(`provide.provideService.snackbarInformation.${key}`), 'error');
}
