import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { createTrainingView } from '../../dashboard/trainingView.ts';
import { viewSlice } from '../../dashboard/viewSlice.ts';
import { column } from '../../tableColumn.ts';
import { SelectionDialog } from '../SelectionDialog.tsx';
import { useTrainingActions } from '../useTrainingEditor.ts';
import { circleThrough, offeredTo } from './chain.ts';
import { useCircleText } from './useCircleText.ts';

const SELECTION = 'training.editor.dependencyList.selection';

/** What somebody has chosen in the dialog. It is kept when the dialog closes. */
export interface Selection {
  /** Ticked, and not applied yet. */
  pending: string[];
  /** The course that kept it from being applied: it would close a circle. */
  refused?: string;
}

interface DependencySelectionProps extends Selection {
  edited: { id: string; dependencies: string[] };
  onChange(selection: Selection): void;
  onClose(): void;
}

/** Chooses the courses that must be finished before this one. */
export function DependencySelection(props: DependencySelectionProps) {
  const { edited, pending, refused, onChange, onClose } = props;
  const { updateDependencies } = useTrainingActions();
  const { requestTrainings } = useService(createTrainingView);
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const { courses, requestingTrainings: isLoading } = useWidgetsState(viewSlice.of);
  const circleText = useCircleText(refused);

  const data = 'training.dashboard.protocols.trainings.table.data';
  const rows = offeredTo(edited, courses).map(({ _id, title, creator, date, sharedWithUsers }) => ({
    key: _id,
    data: {
      name: getTranslation(title),
      creator: creator?.name ?? '',
      date: date ? new Date(date) : '',
      assignments: sharedWithUsers?.length ?? 0,
    },
  }));

  function apply() {
    const circle = circleThrough({ ...edited, dependencies: pending }, courses);
    onChange({ pending, refused: circle });
    if (circle) return;
    updateDependencies({ dependencies: pending });
    onClose();
  }

  return (
    <SelectionDialog
      title={t(`${SELECTION}.title`)}
      label={t(`${SELECTION}.table.title`)}
      headCells={[
        column('name', t(`${data}.name`), { isTitle: true }),
        column('creator', t(`${data}.creator`), { icon: 'person' }),
        column('date', t(`${data}.date`), { icon: 'today' }),
        column('assignments', t(`${data}.assignments`), { icon: 'people' }),
      ]}
      rows={rows}
      selected={pending}
      onSelect={(ids) => onChange({ pending: ids, refused })}
      notice={
        courses.length === 0 &&
        (isLoading ? (
          <ListNotice text="" />
        ) : (
          <ListNotice icon="school" text={t(`${SELECTION}.table.fallback`)} onRetry={requestTrainings} />
        ))
      }
      applyText={t(`${SELECTION}.table.action`)}
      onApply={apply}
      onClose={onClose}
    >
      {circleText && (
        <p role="alert" className="dependency-error">
          {circleText}
        </p>
      )}
    </SelectionDialog>
  );
}
