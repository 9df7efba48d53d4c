import { useMemo } from 'react';

import { useService, useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { column } from '../../tableColumn.ts';
import { createTrainingView } from '../trainingView.ts';
import { viewSlice } from '../viewSlice.ts';
import { ProtocolDialog } from './ProtocolDialog.tsx';
import { dateCell, stateName } from './protocolRules.ts';
import { useTrainingFilter } from './useTrainingFilter.ts';

interface UserTrainingsDialogProps {
  user: { _id: string; name: string };
  onClose(): void;
}

/** What one person has begun, and how far they have got. */
export function UserTrainingsDialog({ user, onClose }: UserTrainingsDialogProps) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const trainingView = useService(createTrainingView);
  const { _id: id, name } = user;
  const trainings = useWidgetsState(
    (state) => viewSlice.of(state).userTrainings.find((entry) => entry.id === id)?.trainings,
  );
  const hasFailed = useWidgetsState((state) => viewSlice.of(state).failedProtocols.includes(id));
  const { isShown, ...filter } = useTrainingFilter('users');

  const rows = useMemo(
    () =>
      trainings
        ?.filter(({ trainingRef }) => isShown(trainingRef?.creator))
        .map(({ _id: key, trainingTitle, progressDate, progressState }) => ({
          key,
          data: {
            name: getTranslation(trainingTitle ?? {}),
            date: dateCell(progressDate),
            state: t(`training.view.generalInformation.${stateName(progressState)}`),
          },
        })),
    [trainings, isShown, getTranslation, t],
  );

  const data = 'training.dashboard.protocols.users.dialog.table.data';
  return (
    <ProtocolDialog
      title={t('training.dashboard.protocols.users.dialog.title', { '${0}': name })}
      filter={filter}
      filterName={t('training.dashboard.stats.trainee.assignedTrainings')}
      rows={rows}
      hasFailed={hasFailed}
      table={{
        label: t('training.dashboard.protocols.users.dialog.table.title'),
        columns: [
          column('name', t(`${data}.name`), { isTitle: true }),
          column('date', t(`${data}.date`), { icon: 'today', wrap: true }),
          column('state', t(`${data}.state`), { icon: 'assignment', wrap: true }),
        ],
        orderBy: 'state',
        fallback: t('training.dashboard.protocols.users.dialog.table.fallback'),
      }}
      canExport
      onRequest={() => trainingView.requestUserTrainingsInformation(id)}
      onClose={onClose}
    />
  );
}
