import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { useTexts, useWidgetsState } from '../../../../app/useWidgets.ts';
import { viewSlice } from '../viewSlice.ts';
import { countsOfCourses, countsOfCreator, countsOfTrainee, type Counts } from './counts.ts';
import { TrainingStateChart } from './TrainingStateChart.tsx';

import './home.css';

/** Shows who is signed in, and how far their trainings have got. */
export function TrainingDashboardHome({ isTrainer }: { isTrainer: boolean }) {
  const t = useTexts();
  const name = useWidgetsState(({ user }) => user.me.user?.name ?? '');
  const role = t(`training.dashboard.role.${isTrainer ? 'trainer' : 'trainee'}`);
  return (
    <>
      <UserInfoItems items={[{ icon: 'person', title: name, subtitle: role }]} />
      <div className="training-panels">{isTrainer ? <TrainerPanels /> : <TraineePanel />}</div>
    </>
  );
}

function useTrainings() {
  const courses = useWidgetsState((state) => viewSlice.of(state).courses);
  const { user, trainings = [] } = useWidgetsState((state) => state.user.me);
  return { userId: user?._id ?? '', courses, trainings };
}

function TraineePanel() {
  const t = useTexts();
  const { courses, trainings } = useTrainings();
  return (
    <Panel
      heading={t('training.dashboard.chart.heading.trainee.myTrainings')}
      counts={countsOfTrainee(courses, trainings)}
      stats={[['trainings', t('training.dashboard.stats.trainee.assignedTrainings')]]}
      fallback={t('training.dashboard.chart.fallback.trainee')}
    />
  );
}

function TrainerPanels() {
  const t = useTexts();
  const { userId, courses, trainings } = useTrainings();
  const fallback = t('training.dashboard.chart.fallback.trainer');
  const stats: PanelProps['stats'] = [
    ['trainings', t('training.dashboard.stats.trainer.trainings')],
    ['assignments', t('training.dashboard.stats.trainer.assignments')],
  ];
  return (
    <>
      <Panel
        heading={t('training.dashboard.chart.heading.trainer.myTrainings')}
        counts={countsOfCreator(userId, courses, trainings)}
        {...{ stats, fallback }}
      />
      <Panel
        heading={t('training.dashboard.chart.heading.trainer.allTrainings')}
        counts={countsOfCourses(courses, trainings)}
        {...{ stats, fallback }}
      />
    </>
  );
}

interface UserInfo {
  icon: string;
  title: string;
  subtitle: string;
}

function UserInfoItems({ items }: { items: UserInfo[] }) {
  return (
    <div className="training-user-info">
      {items.map(({ icon, title, subtitle }) => (
        <div key={icon}>
          <Icon name={icon} size={72} />
          <strong>{title}</strong>
          <span>{subtitle}</span>
        </div>
      ))}
    </div>
  );
}

interface PanelProps {
  heading: string;
  counts: Counts;
  stats: [count: 'trainings' | 'assignments', label: string][];
  /** Stands in the place of an empty chart. */
  fallback: string;
}

function Panel({ heading, counts, stats, fallback }: PanelProps) {
  const { finished, inProgress, pending } = counts;
  return (
    <section className="training-panel">
      <h2>{heading}</h2>
      <div className="training-stats">
        {stats.map(([count, label]) => (
          <span key={count}>
            <strong>{counts[count]}</strong> {label}
          </span>
        ))}
      </div>
      {finished + inProgress + pending > 0 ? (
        <TrainingStateChart name={heading} counts={counts} />
      ) : (
        <p>{fallback}</p>
      )}
    </section>
  );
}
