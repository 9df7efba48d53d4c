import { useMemo } from 'react';

import type { Course } from '../../../../../protocol/training.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { column } from '../../tableColumn.ts';
import { createTrainingView } from '../trainingView.ts';
import { viewSlice } from '../viewSlice.ts';
import { ProtocolDialog } from './ProtocolDialog.tsx';
import { dateCell, stateName } from './protocolRules.ts';
import { useTeamFilter } from './useTeamFilter.ts';

interface CourseAssignmentsDialogProps {
  course: Course;
  canExport?: boolean;
  onClose(): void;
}

/** The people to whom a course is assigned, and how far they have got. */
export function CourseAssignmentsDialog({ course, canExport, onClose }: CourseAssignmentsDialogProps) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const trainingView = useService(createTrainingView);
  const id = course._id;
  const users = useWidgetsState(
    (state) => viewSlice.of(state).protocol.find((entry) => entry.id === id)?.users,
  );
  const hasFailed = useWidgetsState((state) => viewSlice.of(state).failedProtocols.includes(id));
  const { team, ...filter } = useTeamFilter('trainings');

  const rows = useMemo(
    () =>
      users
        ?.filter((user) => !team || team.user?.some(({ _id }) => _id === user.id))
        .map(({ id: key, name, email, training }) => ({
          key,
          data: {
            name,
            email,
            date: dateCell(training?.progressDate),
            state: t(`training.view.generalInformation.${stateName(training?.progressState)}`),
          },
        })),
    [users, team, t],
  );

  const label = t('training.dashboard.protocols.trainings.dialog.table.title');
  const data = 'training.dashboard.protocols.trainings.dialog.table.data';
  return (
    <ProtocolDialog
      title={t('training.dashboard.protocols.trainings.dialog.title', {
        '${0}': getTranslation(course.title ?? {}),
      })}
      filter={filter}
      filterName={label}
      rows={rows}
      hasFailed={hasFailed}
      table={{
        label,
        columns: [
          column('name', t(`${data}.name`), { isTitle: true }),
          column('email', t(`${data}.email`), { icon: 'email' }),
          column('date', t(`${data}.date`), { icon: 'today' }),
          column('state', t(`${data}.state`), { icon: 'assignment' }),
        ],
        orderBy: 'state',
        fallback: t('training.dashboard.protocols.trainings.dialog.table.fallback'),
      }}
      canExport={canExport}
      onRequest={() => trainingView.requestTrainingProtocol(id)}
      onClose={onClose}
    />
  );
}
