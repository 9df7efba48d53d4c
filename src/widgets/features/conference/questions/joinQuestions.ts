import type { Participant } from '../../../../protocol/conference.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';

/** In ms. */
const A_MINUTE = 60_000;

/** In ms. A guest who has to load their page anew takes longer to ask again. */
const SHORTEST_RETURN = 10_000;

/**
 * How a guest's question is shown: in place of the tool that is open ("loud"), beside the shared tools only, by name
 * only, or not at all.
 */
export type Loudness = 'loud' | 'beside' | 'named' | 'silent';

/**
 * Decides how prominently guests are announced who ask to come in. One guest could ask without end, also under a new
 * name each time.
 */
export function createJoinQuestions({ service }: Pick<Widgets, 'service'>) {
  const rung = new Map<string, number>();
  const refused = new Map<string, number>();
  let lastLoud = -Infinity;

  const isRecent = (at = -Infinity, time = A_MINUTE) => performance.now() - at < time;

  service(createConference).sent.on('join_response', ({ params, destination }) => {
    for (const id of [destination].flat())
      if (params.isAllowedToJoin) refused.delete(id);
      else refused.set(id, performance.now());
  });

  return {
    /** In ms. For so long this guest, whom a member has just refused, isn't announced. */
    quietFor({ id, wasRefused }: Pick<Participant, 'id' | 'wasRefused'>): number {
      if (wasRefused && !isRecent(refused.get(id))) refused.set(id, performance.now());
      return Math.max((refused.get(id) ?? -Infinity) + A_MINUTE - performance.now(), 0);
    },
    /**
     * Notes a guest's question, and returns how to show it. Only the first question of each guest makes room, and only
     * one in a minute closes what is open.
     */
    announce(id: string): Loudness {
      const last = rung.get(id);
      rung.set(id, performance.now());
      if (last !== undefined) return isRecent(last, SHORTEST_RETURN) ? 'silent' : 'named';
      if (isRecent(lastLoud)) return 'beside';
      lastLoud = performance.now();
      return 'loud';
    },
  };
}
