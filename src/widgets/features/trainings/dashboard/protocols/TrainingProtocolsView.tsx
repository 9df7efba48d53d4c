import { useMemo, useState } from 'react';

import type { Course } from '../../../../../protocol/training.ts';
import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { SelectList } from '../../../../../ui/inputs/SelectList.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { column } from '../../tableColumn.ts';
import { viewSlice } from '../viewSlice.ts';
import { CourseAssignmentsDialog } from './CourseAssignmentsDialog.tsx';
import { dateCell } from './protocolRules.ts';
import { buttonColumn, ProtocolTable } from './ProtocolTable.tsx';
import { useTrainingFilter } from './useTrainingFilter.ts';

const LIST = 'TRAINING protocols of courses';

/** The courses, each with the way to its people. */
export function TrainingProtocolsView({ icon }: { icon: string }) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const courses = useWidgetsState((state) => viewSlice.of(state).courses);
  const { isShown, ...filter } = useTrainingFilter('trainings', `${LIST} filter`);
  const [opened, setOpened] = useState<Course>();

  const data = 'training.dashboard.protocols.trainings.table.data';
  const rows = useMemo(
    () =>
      courses
        .filter(({ creator }) => isShown(creator?._id))
        .map((course) => {
          const name = getTranslation(course.title ?? {});
          const assignments = course.sharedWithUsers?.length ?? 0;
          return {
            key: course._id,
            data: {
              name,
              creator: course.creator?.name ?? '',
              date: dateCell(course.date),
              assignments,
              actions: assignments > 0 && (
                <IconButton
                  icon={icon}
                  label={`${t(`${data}.actions`)}: ${name}`}
                  onClick={() => setOpened(course)}
                />
              ),
            },
          };
        }),
    [courses, isShown, getTranslation, icon, t],
  );

  return (
    <>
      <SelectList dense {...filter} />
      <ProtocolTable
        label={t('training.dashboard.protocols.trainings.table.title')}
        list={LIST}
        columns={[
          column('name', t(`${data}.name`), { isTitle: true }),
          column('creator', t(`${data}.creator`), { icon: 'person' }),
          column('date', t(`${data}.date`), { icon: 'today' }),
          column('assignments', t(`${data}.assignments`), { icon: 'people' }),
          buttonColumn(t(`${data}.actions`)),
        ]}
        rows={rows}
        orderBy="name"
        fallback={t('training.dashboard.protocols.trainings.dialog.table.fallback')}
      />
      {opened && <CourseAssignmentsDialog course={opened} canExport onClose={() => setOpened(undefined)} />}
    </>
  );
}
