import type { ReactNode } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { momentOf, readDate, type CallEntry } from '../callEntry.ts';
import type { HistoryScreen } from '../historyScreen.ts';
import { useExports } from '../useExports.ts';
import type { Editing } from './editing.ts';
import { mayEdit } from './editRules.ts';

const TEXT = 'dialog.callhistory.tab.information.text';

interface InformationTabProps {
  call: CallEntry;
  screen: HistoryScreen;
  editing: Editing;
}

export function InformationTab({ call, screen, editing }: InformationTabProps) {
  const me = useShell().auth.getCurrentUser();
  const t = useTexts();
  const { editor } = useValue(screen);
  const isBusy = useValue(editing.isBusy);
  const { isOffered, addressOf } = useExports();
  const lastEditDate = readDate(call.lastEditDate);
  const exportAs = (kind: string) => addressOf(`${encodeURIComponent(call.callID)}/export/${kind}`);

  const line = (label: string, value: ReactNode) => (
    <div>
      <dt>{label}:</dt>
      <dd>{value}</dd>
    </div>
  );
  const button = (icon: string, text: string, onClick: () => void) => (
    <button type="button" className="bar-button" aria-busy={isBusy} onClick={onClick} vuzix-focus="true">
      <Icon name={icon} />
      {text}
    </button>
  );
  const tags = [...new Set(call.tags)].map((tag) => (
    <button
      key={tag}
      type="button"
      className="call-tag"
      onClick={() => screen.tagClicked(tag)}
      vuzix-focus="true"
    >
      <span>{tag}</span>
    </button>
  ));

  return (
    <>
      <dl className="call-facts">
        {line(t(`${TEXT}.startDate`), momentOf(call.startDate) || t(`${TEXT}.noDateDefined`))}
        {line(t(`${TEXT}.endDate`), momentOf(call.endDate) || t(`${TEXT}.noDateDefined`))}
        {line(t(`${TEXT}.duration`), call.duration)}
        {line(t(`${TEXT}.location`), call.location || t(`${TEXT}.noLocation`))}
        {line(t(`${TEXT}.description`), call.long_description || t(`${TEXT}.noDescription`))}
        {line(
          t(`${TEXT}.tags`),
          tags.length > 0 ? <div className="call-tags">{tags}</div> : t(`${TEXT}.noTags`),
        )}
      </dl>
      <div className="call-actions">
        {mayEdit(me, editor) && button('delete', t('general.button.delete'), editing.deleteCall)}
        {mayEdit(me, editor) && button('edit', t('general.button.edit'), editing.startEdit)}
        {isOffered && (
          <ActionMenu
            icon="download"
            label={t('general.button.download')}
            actions={() => [
              { icon: 'picture_as_pdf', text: 'PDF', href: exportAs('pdf') },
              { icon: 'table_chart', text: 'CSV', href: exportAs('csv') },
            ]}
          />
        )}
      </div>
      {editor && editor !== me.email && <p className="call-note">{`${t(`${TEXT}.editedBy`)}: ${editor}`}</p>}
      {lastEditDate && call.lastEditor && (
        <p className="call-note">{`${t(`${TEXT}.lastEdited`)}: ${call.lastEditor} (${momentOf(lastEditDate)})`}</p>
      )}
    </>
  );
}
