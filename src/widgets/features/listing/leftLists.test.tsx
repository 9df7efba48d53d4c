// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { expect, it } from 'vitest';

import { keepBookmarks } from '../../../ui/hooks/testing.ts';
import InstructionList from '../instructions/list/InstructionList.tsx';
import { anInstruction, showScreen } from '../instructions/testing.tsx';
import SchedulingAgenda from '../scheduling/agenda/SchedulingAgenda.tsx';
import TrainingDashboard from '../trainings/dashboard/TrainingDashboard.tsx';
import { aCourse } from '../trainings/testing.ts';

const call = { _id: 'c', title: 'Pump', startDate: '2024-04-05T12:00:00.000Z', invitations: [] };
const answers = {
  'GET instructions/': [anInstruction('Pump')],
  'GET training/': { courses: [aCourse('Pump')], optionalDependencies: [] },
  'GET training/me/progress': [],
  'GET callControl-scheduling': [call],
  'GET callControl-scheduling/get/config': { scheduling: {} },
};
const courses = (
  <TrainingDashboard
    params={{}}
    query={new URLSearchParams('navigation=1')}
    authorization={{ read: [], write: [] }}
    featureRoles={{ trainee: 'TRAINING', trainer: 'TRAINING_CARE' }}
  />
);

it.each([
  ['instructions', <InstructionList key="" />],
  ['courses', courses],
  ['planned calls', <SchedulingAgenda key="" />],
])('a search for %s is still there for whoever comes back from a call', async (_, list) => {
  const bookmarks = keepBookmarks();
  const open = async () => {
    const { shell, rerender } = await showScreen(null, answers, { bookmarks });
    act(() => shell.send('communication:data', { bookmarks }));
    rerender(list);
    return screen.findByRole<HTMLInputElement>('searchbox');
  };
  fireEvent.change(await open(), { target: { value: 'pump' } });
  // The frame went with its page.
  cleanup();
  expect((await open()).value).toBe('pump');
});
