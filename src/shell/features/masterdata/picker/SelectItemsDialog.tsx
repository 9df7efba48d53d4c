import { useCallback, useMemo, useState } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { byName, toggle, withTicks, type Item } from './ticks.ts';

import '../masterdata.css';

export interface PickerOptions {
  multiple: boolean;
  /** The items on the server, by a path such as "/teams". */
  fetch?: { collection: string; urlParams: string };
  items?: readonly Item[];
  /** Known by their `_id`. */
  selectedItems?: readonly Pick<Item, '_id'>[];
  /** Names of what else to show of each item. */
  fields?: readonly string[];
}

/** Lets somebody tick records, and ends with them. */
export default function SelectItemsDialog({
  locals: { options },
  close,
  cancel,
}: DialogProps<{ options: PickerOptions }, Item[]>) {
  const { http } = useShell();
  const t = useTexts();
  const { multiple, fetch, items: given, selectedItems, fields = [] } = options;
  const [ticked, setTicked] = useState<{ of: unknown; items: Item[] }>();

  const fetchItems = useCallback(
    async (signal: AbortSignal) => {
      const [, path] = /^\/(.+)$/.exec(fetch?.urlParams ?? '') ?? [];
      if (!path) return fetch ? [...(given ?? [])] : withTicks(given ?? [], selectedItems);
      const answer = await http.call('GET /api/:collection', { collection: path, signal });
      return withTicks(answer, selectedItems);
    },
    [fetch, given, http, selectedItems],
  );
  const list = useRecords<Item>(fetchItems);
  const { records } = list;
  const known = records === 'loading' && given ? [...given] : records;
  const items = ticked?.of === records ? ticked.items : known;
  const shown = useMemo(() => (Array.isArray(items) ? items.toSorted(byName) : items), [items]);

  const press = (id: string) => {
    if (Array.isArray(items)) setTicked({ of: records, items: toggle(items, id, multiple) });
  };
  const select = () => close(Array.isArray(items) ? items.filter(({ selected }) => selected) : []);
  return (
    <DialogFrame
      title={t('dialog.selectItmes.heading')}
      onClose={cancel}
      actions={
        <>
          <DialogButton onClick={() => cancel()}>{t('dialog.selectItmes.button.cancel')}</DialogButton>
          <DialogButton variant="contained" disabled={!Array.isArray(items)} onClick={select}>
            {t('dialog.selectItmes.button.select')}
          </DialogButton>
        </>
      }
    >
      <h3 className="masterdata-subheader">Please select</h3>
      <RecordList
        list={{ ...list, records: shown }}
        emptyIcon="search_off"
        emptyText={t('dialog.selectItmes.noItems')}
      >
        {(item) => (
          <li key={item._id}>
            <label className="record-row">
              <Checkbox label={item.name} checked={item.selected === true} onChange={() => press(item._id)} />
              <span className="record-row-words">
                <span>{item.name}</span>
                {fields.length > 0 && <span>{wordsOf(item, fields)}</span>}
              </span>
            </label>
          </li>
        )}
      </RecordList>
    </DialogFrame>
  );
}

const wordsOf = (item: object, fields: readonly string[]) =>
  fields.map((name) => `${name}: ${String(new Map(Object.entries(item)).get(name) ?? '')}`).join(',');
