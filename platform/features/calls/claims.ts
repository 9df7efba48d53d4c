/*
 * Decides who in a conference may show a camera, a screen or a whiteboard. A granted claim is kept
 * in memory per conference, and its holder must keep it alive with CLAIMSTILLINPROGRESS until
 * CLAIMENDED gives it up. Both of those pass through one check that the sender holds a live claim
 * to that very content, so late or foreign messages change nothing.
 */
import { CLAIM_CONTENTS, type ClaimContent } from '../../../src/protocol/calls.ts';
import type { SkillName } from '../../../src/protocol/conference.ts';
import type { Received } from '../../../src/protocol/connection.ts';
import { holdsSkill } from '../../../src/shared/rules/permissions.ts';
import { textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import type { Sender } from '../../core/people/presence.ts';
import { createConferences } from './conference/conferences.ts';
import { memberOf, type Conference } from './conference/memory.ts';
import { participantIn } from './conference/state.ts';

/**
 * Milliseconds, measured with performance.now() so that a changed system clock neither prolongs
 * nor ends a claim.
 */
const LONGEST_SILENCE = 6000;

/** The skill by which the screens offer each claim. */
const SKILLS: Record<ClaimContent, SkillName> = {
  camera: 'claim_session',
  screen: 'share_screen',
  whiteboard: 'feature',
};

interface Claim {
  holder: string;
  content: ClaimContent;
  heardAt: number;
}

/** The stage of a call is one member's at a time. */
export const claims: LiveFamily = (live, { presence, service }) => {
  const conferences = service(createConferences);
  const held = new WeakMap<Conference, Claim>();

  // Claims lapse only when looked at: one last heard 6000 ms ago, or whose holder memberOf no
  // longer finds, counts as none, though its entry stays in held until a new claim overwrites it.
  function claimOn(conference: Conference) {
    const claim = held.get(conference);
    const holds =
      claim && memberOf(conference, claim.holder) && performance.now() - claim.heardAt < LONGEST_SILENCE;
    return holds ? claim : undefined;
  }

  const onOwnClaim =
    (change: (claim: Claim, conference: Conference) => void) =>
    ({ callID, content }: Received<'callControl:CLAIMENDED'>, { id }: Sender) => {
      const conference = conferences.find(textOf(callID));
      const claim = conference && claimOn(conference);
      if (claim?.holder === id && claim.content === content && conference) change(claim, conference);
    };

  live.known('callControl:CLAIM', ({ callID, content: asked, time }, { id }, client) => {
    const content = CLAIM_CONTENTS.find((known) => known === asked);
    if (!content || typeof time !== 'number') return;
    const conference = conferences.find(textOf(callID));
    const member = conference && participantIn(conference.state, 'activeArea', id);
    const mayClaim =
      member && holdsSkill(SKILLS[content], member) && !member.live.metadata.mustAcceptRecording;
    // With no live claim the asker's own id stands in, so the stage is free; a holder may claim
    // again, for instance to go from camera to screen.
    const allowed = mayClaim === true && (claimOn(conference)?.holder ?? id) === id;
    client.emit('callControl:CLAIMANSWER', { allowed, content, time: Date.now(), waitTime: 0 });
    // Refusals have been answered by now, also for an unknown call.
    if (!conference || !allowed) return;

    held.set(conference, { holder: id, content, heardAt: performance.now() });
    if (content !== 'camera') return;
    for (const other of conference.state.activeArea.participants) {
      if (other.id !== id && other.live.video.send)
        presence.send(other.id, 'callControl:STOPSENDING', { content });
    }
  });

  live.known(
    'callControl:CLAIMSTILLINPROGRESS',
    onOwnClaim((claim) => (claim.heardAt = performance.now())),
  );
  live.known(
    'callControl:CLAIMENDED',
    onOwnClaim((_, conference) => held.delete(conference)),
  );
};
