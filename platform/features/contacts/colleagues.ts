import type { Platform } from '../../core/platform.ts';
import { isColleague } from './demo.ts';

/** The demo's colleagues come and go by themselves: one every `pace` ms, or nobody moves when it is 0. */
export function createColleagues({
  records,
  presence,
  settings: { pace = 0 },
}: Pick<Platform, 'records' | 'presence' | 'settings'>) {
  const colleagues = records.users.all().filter(isColleague);
  const online = new Set(colleagues.filter((_, place) => place % 3 !== 0).map(({ _id }) => _id));
  let next = 0;

  function move() {
    const colleague = colleagues[next];
    if (!colleague) return;
    // A step that shares no factor with their number meets everybody.
    next = (next + 37) % colleagues.length;
    const isOnline = !online.delete(colleague._id);
    if (isOnline) online.add(colleague._id);
    presence.tellOthers(colleague, isOnline);
  }

  const timer = pace > 0 ? setInterval(move, pace) : undefined;
  return {
    isOnline: (id: string) => online.has(id),
    stop: () => clearInterval(timer),
  };
}
