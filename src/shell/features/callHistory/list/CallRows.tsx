import { useEffectEvent, useLayoutEffect, useRef, type KeyboardEvent } from 'react';

import { MOST_CALLS_IN_A_PDF } from '../../../../protocol/callRecords.ts';
import { useVisibleRows, scaledToFont } from '../../../../ui/hooks/useVisibleRows.ts';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { dayOf, placeholderTitleOf, type CallEntry } from '../callEntry.ts';

const ROW_HEIGHT = scaledToFont(80);

interface CallRowsProps {
  calls: CallEntry[];
  selectedID?: string;
  /** The ticked calls. With this list each row has a box to tick. */
  selectedCalls?: string[];
  onPick(callID: string): void;
  onCheck(callID: string): void;
}

/** Tab passes the thousands of rows in one step; the arrow keys walk through them. */
function walk(event: KeyboardEvent<HTMLElement>) {
  const row = event.currentTarget.parentElement;
  const next = { ArrowDown: row?.nextElementSibling, ArrowUp: row?.previousElementSibling }[event.key];
  if (!next) return;
  event.preventDefault();
  next.querySelector('button')?.focus();
}

export function CallRows({ calls, selectedID, selectedCalls, onPick, onCheck }: CallRowsProps) {
  const t = useTexts();
  const area = useRef<HTMLDivElement>(null);
  const { first, end, above, below, onScroll } = useVisibleRows(
    calls.length,
    ROW_HEIGHT,
    useWindowSize().height,
  );
  const drawn = calls.slice(first, end);
  const entrance = drawn.find(({ callID }) => callID === selectedID) ?? drawn[0];
  const isFull = (selectedCalls?.length ?? 0) >= MOST_CALLS_IN_A_PDF;

  const bringIntoView = useEffectEvent((callID?: string) => {
    const top = calls.findIndex((call) => call.callID === callID) * ROW_HEIGHT;
    const list = area.current;
    if (!list || top < 0) return;
    if (top + ROW_HEIGHT <= list.scrollTop || top >= list.scrollTop + list.clientHeight) list.scrollTop = top;
  });
  useLayoutEffect(() => bringIntoView(selectedID), [selectedID]);

  return (
    <div ref={area} className="call-rows" onScroll={onScroll}>
      <ul style={{ paddingTop: above, paddingBottom: below }}>
        {drawn.map((call, place) => {
          const { callID } = call;
          const title = call.title || placeholderTitleOf(call, t);
          const isChecked = selectedCalls?.includes(callID) === true;
          return (
            <li
              key={callID}
              style={{ height: ROW_HEIGHT }}
              aria-posinset={first + place + 1}
              aria-setsize={calls.length}
            >
              <button
                type="button"
                className="call-row"
                aria-current={callID === selectedID}
                tabIndex={call === entrance ? 0 : -1}
                onClick={() => onPick(callID)}
                onKeyDown={walk}
                vuzix-focus="true"
              >
                <b>{title}</b>
                <span>{call.short_description || t('dialog.callhistory.text.noDescription')}</span>
                <small>
                  <span>{call.knowledgebase && call.ownerEmail}</span>
                  <span>{dayOf(call.startDate)}</span>
                </small>
                {call.hasAttachments && (
                  <Icon
                    name="attach_file"
                    size={20}
                    label={t('dialog.callhistory.sidenav.text.attachments')}
                  />
                )}
              </button>
              {selectedCalls && (
                <Checkbox
                  label={`${title}, ${dayOf(call.startDate)}`}
                  checked={isChecked}
                  disabled={isFull && !isChecked}
                  onChange={() => onCheck(callID)}
                />
              )}
            </li>
          );
        })}
      </ul>
    </div>
  );
}
