import { bundle } from './bundle.ts';
import type { Person } from './person.ts';

let caller: Promise<string> | undefined;

/** A page with `window.caller`, in a person's browser but without their host. */
export async function callerPage({ page: own }: Pick<Person, 'page'>) {
  const page = await own.context().browser()!.newPage();
  await page.goto(new URL('/manifest.json', own.url()).href);
  await page.evaluate(await (caller ??= bundle('e2e/roads/caller.ts', 'callerModule')));
  return page;
}
