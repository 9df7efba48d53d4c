/*
 * Lets members ask each other for snapshots and puts the published pictures into a member's list
 * of files. A request to publish notes the asker in the memory of each target, and a later
 * publication into the asker's files uses that note up. Triggering and notices only pass a message
 * on and leave the state as it is.
 */
import { hasPermission } from '../../../../../src/shared/rules/permissions.ts';
import { about } from '../memory.ts';
import { changeActive, participantIn } from '../state.ts';
import { handOn, notify, others, type May, type Rules } from './rule.ts';

/** All other notices are the server's to send, or a client's own. */
const NOTICES = [
  'REMOTE_TRIGGERED_SNAPSHOT',
  'REMOTE_SAVED_SNAPSHOT',
  'REMOTE_TRIGGERED_HQ_SNAPSHOT',
  'SNAPSHOT_PHOTO_MISSING',
];
const MOST_FILES = 500;

/**
 * Only letters, digits, underscores and hyphens may precede the single dot: `photo-1.jpeg` passes,
 * while `a/b.png` and `a.b.png` fail.
 */
export const isSnapshotName = (name: unknown): name is string =>
  typeof name === 'string' && /^[\w-]{1,100}\.(jpe?g|png)$/.test(name);

const mayAsk: May = (actor, target) =>
  actor.id !== target.id && hasPermission('publish_snapshot', actor, actor);

export const snapshotRules: Rules = {
  request_trigger_snapshot: {
    may: mayAsk,
    does: (state, act) => handOn(state, act, { name: 'trigger_snapshot', params: {} }),
  },

  request_publish_snapshot: {
    may: mayAsk,
    does(state, act) {
      for (const id of act.targets) about(act.memory, id).snapshotAskers.add(act.sender.id);
      return handOn(state, act, { name: 'publish_snapshot', params: {} });
    },
  },

  publish_snapshot: {
    may: (actor, target) => actor.id !== target.id || hasPermission('publish_snapshot', actor, actor),
    does(state, { sender, params: { filename }, targets: [id = ''], memory, call }) {
      const { live } = participantIn(state, 'activeArea', id)!;
      if (!isSnapshotName(filename) || !call.snapshots?.includes(filename) || live.files.length >= MOST_FILES)
        return state;
      // One's own files need no request. For another member's, `delete` both checks and consumes
      // theirs, so one request admits one file; standing last, it isn't spent on a rejected name.
      if (id !== sender.id && !about(memory, sender.id).snapshotAskers.delete(id)) return state;
      return changeActive(state, [id], (member) => ({
        ...member,
        live: { ...live, files: [...live.files, { name: filename }] },
      }));
    },
  },

  notification: {
    may: others,
    does(state, act) {
      const id = NOTICES.find((known) => known === act.params.id);
      return id ? notify(state, act, id) : state;
    },
  },
};
