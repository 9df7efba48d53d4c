import type { Reference } from '../../../../protocol/customFields.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import type { Dialogs } from '../../../core/overlays/dialogs.ts';
import type { PickerOptions } from './SelectItemsDialog.tsx';

const SelectItemsDialog = lazyPart(() => import('./SelectItemsDialog.tsx'));

/** Lets somebody tick records, above the dialog that is open. Rejects when they turn back. */
export async function selectItems(
  dialogs: Pick<Dialogs, 'show'>,
  options: PickerOptions,
): Promise<Reference[]> {
  const items = await dialogs.show(SelectItemsDialog, { options }, { multiple: true });
  return items.map(({ _id, name }) => ({ _id, name }));
}
