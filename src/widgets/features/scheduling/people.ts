import type { CallInvitation } from '../../../protocol/sessions.ts';

/** Somebody who is asked into a call: a user, or only an address. */
export interface Participant {
  _id?: string;
  name?: string;
  email: string;
}

export const participantsOf = (invitations: readonly CallInvitation[] = []): Participant[] =>
  invitations.flatMap(({ user, email }) => {
    if (user) return { name: user.name, email: user.email, _id: user._id };
    return email ? { email } : [];
  });

/** Users first, and each kind by address. */
export const inOrder = (people: readonly Participant[]) =>
  people.toSorted((a, b) => Number(!a.name) - Number(!b.name) || (a.email < b.email ? -1 : 1));

export const iconOf = ({ name }: Participant) => (name ? 'person' : 'mail');
