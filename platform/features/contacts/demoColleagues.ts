import type { Platform } from '../../core/platform.ts';
import { MINUTE } from '../../core/time.ts';
import { isColleague, staysAway } from './demo.ts';

/** The demo's colleagues come and go by themselves: one every `pace` ms, or nobody moves when it is 0. */
export function createDemoColleagues({
  records,
  presence,
  settings: { pace = 0 },
}: Pick<Platform, 'records' | 'presence' | 'settings'>) {
  const colleagues = records.users.all().filter(isColleague);
  /** Since when colleagues are online, by their ids. */
  const online = new Map(
    colleagues
      .filter((_, place) => place % 3 !== 0)
      .map(({ _id }, place) => [_id, Date.now() - ((place * 7) % 240) * MINUTE]),
  );
  presence.addStandIns((id) => online.has(id));
  let next = 0;

  function move() {
    const colleague = colleagues[next];
    if (!colleague) return;
    // A step that shares no factor with their number meets everybody.
    next = (next + 37) % colleagues.length;
    if (staysAway(colleague)) return;
    const isOnline = !online.delete(colleague._id);
    if (isOnline) online.set(colleague._id, Date.now());
    presence.tellOthers(colleague);
  }

  const timer = pace > 0 ? setInterval(move, pace) : undefined;
  return {
    online: () =>
      [...online].flatMap(([id, since]) => {
        const user = records.users.get(id);
        return user ? { user, connectedSince: new Date(since).toISOString(), device: 'Chrome, Windows' } : [];
      }),
    stop: () => clearInterval(timer),
  };
}
