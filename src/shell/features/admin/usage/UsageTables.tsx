import { useMemo } from 'react';

import type { StoredCallEntry } from '../../../../protocol/callRecords.ts';
import type { UserUsage } from '../../../../protocol/usage.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { dateLocaleOf } from '../../../../shared/texts/texts.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { DataTable } from '../../../../ui/table/DataTable.tsx';
import type { HeadCell } from '../../../../ui/table/rules.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { minuteOf } from '../minuteOf.ts';
import { lengthOf, timeConnectedOf } from './usageFetch.ts';

const CallMediaDialog = lazyPart(() => import('./CallMediaDialog.tsx'));

const COLUMN = 'admin.analysis.table.column';
const PAGES = { rowsPerPage: 25, rowsPerPageOptions: [15, 25, 50, 100], hasPageChoice: true };

const title = { render: true, isTitle: true };
const inBlocks = (icon: string) => ({ render: true, icon });

export function UserTable({ users }: { users: UserUsage[] }) {
  const { texts } = useShell();
  const t = useTexts();
  const locale = dateLocaleOf(texts.language.get());
  const rows = useMemo(
    () =>
      users.map(({ _id, name, email, secondsConnected, lastLogin, numberOfLogins }) => ({
        key: _id,
        data: {
          name,
          email,
          // It reads as words, and the table sorts it by the key.
          timeConnected: (
            <span key={String(secondsConnected ?? 0).padStart(12, '0')}>
              {timeConnectedOf(secondsConnected, locale)}
            </span>
          ),
          lastLogin: minuteOf(lastLogin),
          numberOfLogins: numberOfLogins ?? 0,
        },
      })),
    [users, locale],
  );
  const headCells: HeadCell[] = [
    { id: 'name', label: t(`${COLUMN}.name`), sortable: true, mobileProps: title },
    { id: 'email', label: t(`${COLUMN}.email`), sortable: true, mobileProps: inBlocks('email') },
    {
      id: 'timeConnected',
      label: t(`${COLUMN}.totalTimeConnected`),
      sortable: true,
      jsx: true,
      mobileProps: inBlocks('schedule'),
    },
    { id: 'lastLogin', label: t(`${COLUMN}.lastLogin`), sortable: true, mobileProps: inBlocks('today') },
    {
      id: 'numberOfLogins',
      label: t(`${COLUMN}.numberOfLogins`),
      sortable: true,
      align: 'right',
      mobileProps: inBlocks('login'),
    },
  ];
  return (
    <DataTable
      changeIfMobile
      label={t('admin.analysis.option.userData')}
      list="ADMIN usage-analysis users"
      headCells={headCells}
      rows={rows}
      order="asc"
      orderBy="name"
      dense
      {...PAGES}
    />
  );
}

/** On a narrow column the time stands below its day. */
const dateCell = (value: unknown) => {
  const minute = minuteOf(value);
  return (
    minute && (
      <span key={minute} className="usage-date">
        {minute.split(' ').map((part) => (
          <span key={part}>{part} </span>
        ))}
      </span>
    )
  );
};

/** A cell with an address, which may break where people would break it. */
const addressCell = (address: string) => {
  const [name, server] = address.split('@');
  return (
    <span key={address}>
      {name}
      {server && (
        <>
          <wbr />@{server}
        </>
      )}
    </span>
  );
};

const ownerOf = (owner: StoredCallEntry['owner']) =>
  typeof owner === 'string' ? owner : String(fieldsOf(owner).email ?? '');

export function CallTable({ calls }: { calls: StoredCallEntry[] }) {
  const { dialogs } = useShell();
  const t = useTexts();
  const rows = useMemo(() => {
    const showMediaForCall = (call: StoredCallEntry) =>
      void dialogs.show(CallMediaDialog, { call }, { clickOutsideToClose: true }).catch(() => {});
    return calls.map((call) => ({
      key: call._id,
      data: {
        callID: call.callID,
        owner: addressCell(ownerOf(call.owner)),
        startDate: dateCell(call.startDate),
        endDate: dateCell(call.endDate),
        // Padded, for texts sort by their characters: "100:00:00" would come before "25:03:00".
        length: <span key={lengthOf(call).padStart(12, '0')}>{lengthOf(call)}</span>,
        location: call.location ?? '',
        completed: String(call.completed === true),
        tags: (call.tags ?? []).join(', '),
        team: [call.team ?? []].flat().length > 0 ? 'yes' : 'no',
        participants: (
          <span key="participants" className="usage-lines">
            {(call.participants ?? []).map((one, place) => (
              <span key={place}>{addressCell(String(fieldsOf(one).id ?? ''))}</span>
            ))}
          </span>
        ),
        media: (
          <button
            key="media"
            type="button"
            className="usage-media"
            onClick={() => showMediaForCall(call)}
            vuzix-focus="true"
          >
            Click to show
          </button>
        ),
      },
    }));
  }, [calls, dialogs]);

  const sorted = (id: string, column: string, icon: string, more: Partial<HeadCell> = {}): HeadCell => ({
    id,
    label: t(`${COLUMN}.${column}` as `${typeof COLUMN}.owner`),
    sortable: true,
    mobileProps: id === 'startDate' ? title : inBlocks(icon),
    ...more,
  });
  const plain = { sortable: false };
  const headCells = [
    sorted('callID', 'callid', 'tag'),
    sorted('owner', 'owner', 'person'),
    sorted('startDate', 'startDate', 'today'),
    sorted('endDate', 'endDate', 'event'),
    sorted('length', 'duration', 'timelapse', { jsx: true }),
    sorted('location', 'location', 'place'),
    sorted('completed', 'solved', 'check_circle'),
    sorted('tags', 'tags', 'label', plain),
    sorted('team', 'sharedWithTeams', 'groups', plain),
    sorted('participants', 'participants', 'people', { ...plain, jsx: true }),
    sorted('media', 'filesChat', 'perm_media', { ...plain, jsx: true }),
  ];
  return (
    <div className="usage-calls">
      <p>
        <b>Number of calls:</b> {calls.length}
      </p>
      <DataTable
        changeIfMobile
        label={t('admin.analysis.option.callData')}
        list="ADMIN usage-analysis calls"
        headCells={headCells}
        rows={rows}
        order="desc"
        orderBy="startDate"
        dense
        {...PAGES}
      />
    </div>
  );
}
