/** In ms. The tries to load what somebody has pressed end sooner, and their failure is told by itself. */
export const PATIENCE = 5000;

/** Whether the server's page names other scripts than this one. */
export async function hasNewBuild(address: string): Promise<boolean> {
  const own = [...document.querySelectorAll('script[type="module"][src]')];
  try {
    // This renews the browser's own copy, so that a reload opens the very page that was looked at.
    const answer = await fetch(address, { cache: 'reload', signal: AbortSignal.timeout(PATIENCE) });
    const page = await answer.text();
    const isPage = answer.ok && page.includes('type="module"');
    return isPage && own.some((script) => !page.includes(script.getAttribute('src') ?? ''));
  } catch {
    return false;
  }
}
