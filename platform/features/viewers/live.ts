import { SYNC_METHODS } from '../../../src/protocol/viewers.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { memberOf, membersOf } from '../calls/conference/memory.ts';
import { mayChangeForAll } from '../calls/conference/rules/features.ts';
import { createSharedFiles } from './sharedFiles.ts';

/** Whoever was without a line gets the move later, and reads in it by how much: a video has gone on meanwhile. */
function timed(move: unknown) {
  const came = performance.now();
  return {
    ...fieldsOf(move),
    get late() {
      return Math.round(performance.now() - came);
    },
  };
}

/** Relays what keeps a document or a video in step. */
export const syncMessages: LiveFamily = (live, { service }) => {
  const conferences = service(createConferences);
  const sharedFiles = service(createSharedFiles);

  for (const event of ['pdfviewer:syncMessage', 'videosession:syncMessage'] as const) {
    live.known(event, ({ callID, method: asked, data: sent }, { id, user }) => {
      const conference = conferences.find(textOf(callID));
      const member = conference && memberOf(conference, id);
      const method = SYNC_METHODS.find((known) => known === asked);
      if (!conference || !member || !method) return;
      if (method !== 'SYNC' && !mayChangeForAll(conference.state, id)) return;
      // No other request opens the file to the members.
      if (method === 'INVITE' && user) sharedFiles.share(conference, textOf(fieldsOf(sent).fileID), user);
      const from = { id, name: member.name };
      const data = method === 'SYNC' ? timed(sent) : sent;
      const others = membersOf(conference).flatMap((other) => (other.id === id ? [] : other.id));
      conferences.pass(conference, others, event, { method, callID: conference.callID, data, from });
    });
  }
};
