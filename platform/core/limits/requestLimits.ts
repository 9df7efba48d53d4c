import { setImmediate as nextTurn, setTimeout as pause } from 'node:timers/promises';

import type { Context, MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { every } from 'hono/combine';
import { HTTPException } from 'hono/http-exception';

import type { Platform } from '../platform.ts';
import { callerIn, tokenOf } from '../request.ts';
import { createPace, workFor } from './pace.ts';

export interface RouteLimits {
  /** In bytes; `Infinity` for a route that counts by itself while it reads. */
  largestBody?: number;
  /** The ms of the processor that one request may take, where that is more than looking something up. */
  work?: number;
}

/** 400 usual requests a second, or 4 MB. */
const PACE = { share: 0.2, longest: 10_000 };
/** A backlog of this size makes nobody wait: 200 usual requests at once. */
const UNNOTICED = 500;
const USUAL_WORK = 0.4;

const usualLimit = (path: string) => (path.startsWith('/auth/') ? 64 * 1024 : 1024 * 1024);

/** A body that doesn't tell its length may have any. */
const lengthOf = ({ req }: Context) =>
  req.header('Transfer-Encoding') ? Infinity : Number(req.header('Content-Length') ?? 0);

/** What one sender may have on its way at a time, over all routes: a body lies in memory until it is answered. */
const MOST_UNDER_WAY = 100 * 1024 * 1024;
const underWay = new Map<string, number>();

async function whileUnderWay(sender: string, bytes: number, work: () => Promise<void>) {
  const add = (more: number) => {
    const sum = (underWay.get(sender) ?? 0) + more;
    if (sum > 0) underWay.set(sender, sum);
    else underWay.delete(sender);
    return sum;
  };
  try {
    if (add(bytes) > MOST_UNDER_WAY) throw new HTTPException(429, { message: 'TooManyRequests' });
    await work();
  } finally {
    add(-bytes);
  }
}

let latestTurn = Promise.resolve();

/** On a busy machine many waits end at once: they go on one by one, with everything else in between. */
async function holdBack(time: number) {
  await pause(time);
  latestTurn = latestTurn.then(() => nextTurn());
  await latestTurn;
}

/** What one route takes of each user, or of each address without one. A flood slows nobody else and no other route. */
export function limitRoute(
  path: string,
  { largestBody = usualLimit(path), work = USUAL_WORK }: RouteLimits,
  platform: Pick<Platform, 'settings' | 'signIns'>,
): MiddlewareHandler {
  const charge = createPace(PACE);
  const isStreamed = largestBody === Infinity;

  const paced: MiddlewareHandler = async (c, next) => {
    const token = tokenOf(c);
    const asker = (token && platform.signIns.find(token)?.user) || callerIn(c, platform);
    const bytes = isStreamed ? 0 : Math.min(lengthOf(c), largestBody);
    const backlog = charge(asker, work + workFor(bytes));
    if (backlog > PACE.longest) {
      c.header('Retry-After', String(PACE.longest / 1000));
      throw new HTTPException(429, { message: 'TooManyRequests' });
    }
    if (backlog > UNNOTICED) await holdBack(backlog - UNNOTICED);
    await whileUnderWay(asker, bytes, next);
  };
  // The limit would hold a body of unknown length in memory to count it.
  return isStreamed ? paced : every(paced, bodyLimit({ maxSize: largestBody }));
}

/** The rest of a refused body stands in the way of the next request, which has to take a new connection. */
export const closeAfterRefusal: MiddlewareHandler = async (c, next) => {
  await next();
  if (c.res.status >= 400 && lengthOf(c) > 16 * 1024) c.header('Connection', 'close');
};
