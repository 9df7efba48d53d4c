import type { Me } from '../../app/user/userSlice.ts';

/** How far the signed-in person is in a course. A trainer's list holds other people's entries too. */
export const ownProgress = ({ user, trainings = [] }: Pick<Me, 'user' | 'trainings'>, course?: string) =>
  trainings.find(
    ({ trainingRef, userRef }) =>
      trainingRef === course && userRef?._id !== undefined && userRef._id === user?._id,
  );
