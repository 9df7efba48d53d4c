import { LONGEST_FLAG_LABEL, type ArState } from '../../../src/protocol/ar.ts';
import { textOf } from '../../core/fieldsOf.ts';

const MOST_FLAGS = 100;

export const NO_AR: ArState = {
  participants: [],
  hasEnded: false,
  flags: [],
  status: 'off',
  activeParticipant: null,
};

/** The state after a member's action: the same object when it is refused, and nothing when AR is over with it. */
export function afterAction(
  state: ArState,
  senderID: string,
  name: unknown,
  params: Record<string, unknown>,
): ArState | undefined {
  const { flags, status } = state;
  // Every member says `stop_ar` when hanging up: it counts only from who runs the view.
  const runsView = state.activeParticipant?.id === senderID;
  const { id } = params;
  const label = textOf(params.label, LONGEST_FLAG_LABEL);
  const isKnown = flags.some((flag) => flag.id === id);

  switch (name) {
    case 'start_ar':
      return runsView && status === 'off' ? { ...state, status: 'starting' } : state;
    case 'start_complete':
      if (!runsView || status === 'off') return state;
      return params.isConnected === true ? { ...state, status: 'started' } : undefined;
    case 'stop_ar':
      return runsView ? undefined : state;
    case 'create_flag':
      if (typeof id !== 'number' || isKnown || flags.length >= MOST_FLAGS) return state;
      return { ...state, flags: [...flags, { id, label }] };
    case 'update_flag_label':
      return { ...state, flags: flags.map((flag) => (flag.id === id ? { ...flag, label } : flag)) };
    case 'delete_flag':
      return { ...state, flags: flags.filter((flag) => flag.id !== id) };
    default:
      return state;
  }
}
