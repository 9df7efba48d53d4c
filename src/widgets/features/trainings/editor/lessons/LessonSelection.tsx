import { useEffect, useState } from 'react';

import type { Lesson } from '../../../../../protocol/training.ts';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import type { TableRow } from '../../../../../ui/table/rules.ts';
import { useTexts, useWidgets } from '../../../../app/useWidgets.ts';
import { InfoButton } from '../../../editing/InfoButton.tsx';
import { column } from '../../tableColumn.ts';
import { SelectionDialog } from '../SelectionDialog.tsx';
import { useTrainingActions, useTrainingEditor } from '../useTrainingEditor.ts';
import { LessonNote } from './LessonNote.tsx';

const LIST = 'training.editor.instructionList';

/** Chooses the instructions that are the course's lessons. */
export function LessonSelection() {
  const { requestLessons } = useTrainingActions();
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);
  useEffect(() => void requestLessons(), [requestLessons]);
  return (
    <>
      <div className="training-heading">
        <h2>{t('training.editor.trainingForm.text.manageLessons')}</h2>
        <InfoButton title={t(`${LIST}.dialog.title`)} content={t(`${LIST}.info.content`)} />
      </div>
      <button type="button" className="button" onClick={() => setOpen(true)} vuzix-focus="true">
        {t('training.editor.trainingForm.button.addLesson')}
      </button>
      {isOpen && <LessonDialog onClose={() => setOpen(false)} />}
    </>
  );
}

const idsOf = (lessons: Lesson[]) => lessons.flatMap(({ lessonRef }) => lessonRef ?? []);

function LessonDialog({ onClose }: { onClose(): void }) {
  const { requestLessons, updateLessons } = useTrainingActions();
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const { offer, isLoading, hasFailed, chosen } = useTrainingEditor((editor) => ({
    offer: editor.lessons,
    isLoading: editor.requestingLessons,
    hasFailed: editor.haveLessonsFailed,
    chosen: editor.course.lessons,
  }));
  const isOffered = (id: string) => offer.some(({ _id }) => _id === id);
  /** The chosen lessons, also those that are not offered, or not yet. */
  const [selected, setSelected] = useState(() => idsOf(chosen));

  const finalized = (isFinalized: boolean) => (
    <span
      key={isFinalized ? 'success' : 'error'}
      className={`training-${isFinalized ? 'success' : 'error'}-icon`}
    >
      <Icon
        name={isFinalized ? 'check_circle' : 'cancel'}
        label={t(`instructions.run.step.popup.exit.button.${isFinalized ? 'confirm' : 'cancel'}`)}
      />
    </span>
  );
  const rows = offer.map(({ _id, title, creator, date, finalized: isFinalized = false }): TableRow => ({
    key: _id,
    data: {
      title: getTranslation(title),
      creator: creator?.name ?? '',
      date: date ? new Date(date) : '',
      finalized: finalized(isFinalized),
    },
  }));

  function apply() {
    // A lesson that has gone since stays away.
    updateLessons({ lessons: selected.filter((id) => isOffered(id) || idsOf(chosen).includes(id)) });
    onClose();
  }

  const retry = hasFailed ? requestLessons : undefined;
  return (
    <SelectionDialog
      title={t(`${LIST}.dialog.title`)}
      label={t(`${LIST}.table.title`)}
      headCells={[
        column('title', t(`${LIST}.table.data.title`), { isTitle: true }),
        column('creator', t(`${LIST}.table.data.creator`), { icon: 'person' }),
        column('date', t(`${LIST}.table.data.date`), { icon: 'today' }),
        { ...column('finalized', t(`${LIST}.table.data.finalized`), { icon: 'today' }), jsx: true },
      ]}
      rows={rows}
      orderBy="finalized"
      draft={selected}
      selected={selected.filter(isOffered)}
      onSelect={(ids) => setSelected([...selected.filter((id) => !isOffered(id)), ...ids])}
      notice={
        isLoading ? (
          <ListNotice text="" />
        ) : offer.length === 0 ? (
          <ListNotice icon="school" text={t(`${LIST}.table.fallback`)} onRetry={retry} />
        ) : undefined
      }
      applyText={t(`${LIST}.add`)}
      onApply={apply}
      onClose={onClose}
    >
      {offer.some(({ _id, finalized }) => !finalized && selected.includes(_id)) && (
        <LessonNote text={t(`${LIST}.notFinalizedDisclaimer`)} />
      )}
    </SelectionDialog>
  );
}
