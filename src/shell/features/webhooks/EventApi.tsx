import { useState } from 'react';

import type { HookRecord } from '../../../protocol/webhooks.ts';
import { surely } from '../../../shared/requests/surely.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { Checkbox } from '../../../ui/inputs/Checkbox.tsx';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { RecordList } from '../../components/records/RecordList.tsx';
import { useAttempt } from '../../components/records/useAttempt.ts';
import { recordsIn, useRecords } from '../../components/records/useRecords.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { ViewFrame } from '../admin/ViewFrame.tsx';
import { createHookService } from './hookService.ts';

import './webhooks.css';

const EditEventapi = lazyPart(() => import('./EditEventapi.tsx'));

/** All webhooks; each can be switched on and off in its row. */
export default function EventApi() {
  const { dialogs } = useShell();
  const hookService = useService(createHookService);
  const t = useTexts();
  const list = useRecords(hookService.getHooks);
  const { load } = list;
  const attempt = useAttempt(load);
  /** Switches that the server has not confirmed yet, by id. */
  const [switched, setSwitched] = useState<Record<string, boolean | undefined>>({});

  const editEventapi = async (hook: HookRecord | null) => {
    const options = { fullscreen: true, escapeToClose: false };
    await dialogs.show(EditEventapi, { hook }, options).catch(() => {});
    await load();
  };
  const showNewEventApiDialog = () => editEventapi(null);

  const updateHook = async (hook: HookRecord) => {
    const { _id, active } = hook;
    setSwitched((before) => ({ ...before, [_id]: active }));
    const find = async () => recordsIn(await hookService.getHooks()).find((one) => one._id === _id);
    const change = async () => {
      // The hook is read again: somebody else may have edited it since the list was loaded.
      const now = (await find()) ?? hook;
      await surely(() => hookService.updateHook({ ...now, active }), {
        find: async () => (await find())?.active === active,
      });
    };
    await attempt(change, 'general.label.errorWhileSaving');
    setSwitched((before) => ({ ...before, [_id]: undefined }));
  };

  return (
    <ViewFrame
      actions={
        <button type="button" className="bar-button is-primary" onClick={() => void showNewEventApiDialog()}>
          <Icon name="content:add_circle_outline" />
          {t('general.button.add')}
        </button>
      }
    >
      <RecordList
        list={list}
        emptyIcon="action:sync_alt"
        emptyText={t('admin.eventapi.text.noapi')}
        rowHeight={88}
      >
        {(hook) => (
          <li key={hook._id} className="record-row">
            <button
              type="button"
              className="press-area record-row-words"
              onClick={() => void editEventapi(hook)}
            >
              <span>
                Event <strong>{hook.hookType}</strong>
              </span>
              <span>{hook.description}</span>
              <span>
                <strong>{hook.method}</strong> {hook.url}
              </span>
            </button>
            <Checkbox
              label={`${t('dialog.eventapi.edit.text.active')}: ${hook.description}`}
              checked={switched[hook._id] ?? hook.active}
              disabled={switched[hook._id] !== undefined}
              onChange={({ target }) => void updateHook({ ...hook, active: target.checked })}
            />
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
