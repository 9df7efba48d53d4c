import { isDeepStrictEqual } from 'node:util';

import type {
  ConferenceFeature,
  ConferenceState,
  FeatureData,
  Participant,
} from '../../../../../src/protocol/conference.ts';
import { isRecord } from '../../../../../src/shared/checks/isRecord.ts';
import { holdsSkill } from '../../../../../src/shared/rules/permissions.ts';
import { textOf } from '../../../../core/fieldsOf.ts';
import type { Memory } from '../memory.ts';
import { changeActive, participantIn } from '../state.ts';
import { everybody, handOn, oneself, oneselfWith, type Rules } from './rule.ts';
import { isSnapshotName } from './snapshots.ts';

/** The features in which all members take part. The other features are panels of the sender's own shell. */
const SHARED = new Map([
  ['whiteboard', { needsOpener: false }],
  ['cad-viewer', { needsOpener: true }],
  ['ar', { needsOpener: true }],
]);

const LONGEST_DATA = 20_000;

/** The picture's name becomes part of an address at every member. */
const isFeatureData = (data: unknown): data is FeatureData =>
  isRecord(data) &&
  JSON.stringify(data).length <= LONGEST_DATA &&
  (!data.image || isSnapshotName(data.image));

const except = (features: ConferenceFeature[], name: string) =>
  features.filter((feature) => feature.name !== name);

const withFeatures = (member: Participant, features: ConferenceFeature[]): Participant => ({
  ...member,
  live: { ...member.live, features },
});

function withOpen(state: ConferenceState, features: ConferenceFeature[]): ConferenceState {
  const ar = features.find(({ name }) => name === 'ar') ?? null;
  return { ...state, activeArea: { ...state.activeArea, features, ar } };
}

function close(state: ConferenceState, name: string): ConferenceState {
  if (!state.activeArea.features.some((feature) => feature.name === name)) return state;
  const left = changeActive(state, everybody(state), (member) =>
    withFeatures(member, except(member.live.features, name)),
  );
  return withOpen(left, except(state.activeArea.features, name));
}

/** Closes what runs on the device of a member who leaves. */
export const closeFeaturesOf = (state: ConferenceState, { openers }: Memory, id: string) =>
  state.activeArea.features
    .filter(({ name }) => SHARED.get(name)?.needsOpener && openers.get(name) === id)
    .reduce((next, { name }) => close(next, name), state);

/**
 * Ends the AR view of whoever loses the picture. That belongs into the same state: who sends video while AR is open gives
 * up their own sound and picture for it.
 */
export const closeArOfOthers = (state: ConferenceState, { openers }: Memory, id: string) =>
  openers.get('ar') === id ? state : close(state, 'ar');

/** Whether a member may open or close something on everybody's screen, whichever way they ask. */
export function mayChangeForAll(state: ConferenceState, id: string): boolean {
  const member = participantIn(state, 'activeArea', id);
  return member !== undefined && holdsSkill('feature', member);
}

export const featureRules: Rules = {
  feature: {
    may: oneselfWith('feature'),
    does(state, { sender, params, memory }) {
      const name = textOf(params.feature);
      const data = params.data ?? {};
      if (!SHARED.has(name)) return state;
      if (params.open === false) return close(state, name);
      if (params.open !== true || !isFeatureData(data)) return state;
      memory.openers.set(name, sender.id);
      const mode = params.mode === 'spectator' ? 'spectator' : 'interactive';
      // With another picture or room it is a new feature, which everybody joins anew.
      const former = state.activeArea.features.find((feature) => feature.name === name);
      const before = isDeepStrictEqual(former?.data, data) ? state : close(state, name);
      const opened = withOpen(before, [...except(before.activeArea.features, name), { name, mode, data }]);
      return handOn(
        opened,
        { sender, targets: everybody(state) },
        { name: 'feature_response', params: { feature: name, open: true, data } },
      );
    },
  },

  join_feature: {
    may: oneself,
    does(state, { sender, params }) {
      const feature = state.activeArea.features.find(({ name }) => name === params.feature);
      if (!feature) return state;
      return changeActive(state, [sender.id], (member) => {
        const mode =
          params.mode === 'interactive' && holdsSkill('feature', member) ? 'interactive' : 'spectator';
        return withFeatures(member, [...except(member.live.features, feature.name), { ...feature, mode }]);
      });
    },
  },
};
