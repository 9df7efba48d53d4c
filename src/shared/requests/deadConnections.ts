import type { LiveSocket } from '../../protocol/bridge.ts';
import { pause } from '../pause.ts';
import { ANEW, answers, awaitedCode, changes, forms, questions } from './openRequests.ts';

/** In ms. So long an answer may still come over the lost line. */
const PATIENCE = 6000;
/** In ms after the line is back. Until then the browser may still use connections that have died with the former line. */
const LONGEST_DANGER = 30_000;
/** In ms, for code that is asked for within that time. On a slow line large files take long. */
const LATER_PATIENCE = 15_000;
/** In ms, between two looks. */
const LOOK = 500;

/** Whether code that somebody waits for doesn't come. The browser would wait for minutes. */
async function isCodeHung(life: AbortSignal): Promise<boolean> {
  const back = Date.now();
  for (; !life.aborted && Date.now() - back < LONGEST_DANGER; await pause(LOOK)) {
    const earliest = Math.min(...awaitedCode.values());
    const end = earliest < back ? back + PATIENCE : earliest + LATER_PATIENCE;
    if (Date.now() > end) return true;
  }
  return false;
}

/** Whether `window.stop()` leaves the sockets of a call open. Only Chromium is known to do so. */
const canEndRequests = (): boolean => 'userAgentData' in navigator;

/** Makes the rules of these fonts anew, because browsers don't load a font again whose request has ended. */
function renewRules(fonts: FontFace[]): void {
  const isAmong = ({ style }: CSSFontFaceRule) =>
    fonts.some(
      ({ family, weight }) =>
        style.getPropertyValue('font-family') === family && style.getPropertyValue('font-weight') === weight,
    );
  for (const sheet of fonts.length > 0 ? document.styleSheets : []) {
    for (const [place, rule] of [...sheet.cssRules].entries()) {
      if (!(rule instanceof CSSFontFaceRule && isAmong(rule))) continue;
      sheet.deleteRule(place);
      sheet.insertRule(rule.cssText, place);
    }
  }
}

/** Loads pictures again that have failed, which browsers don't do by themselves. */
function renew(pictures: HTMLImageElement[]): void {
  for (const picture of pictures) picture.setAttribute('src', picture.getAttribute('src')!);
}
const pictures = () => [...document.querySelectorAll('img')].filter(({ src }) => src);

/**
 * Gives up all questions, pictures and fonts that hang, and asks for them again. All requests of the window must be ended
 * right after it.
 */
export function giveUpQuestions(): void {
  for (const question of [...questions, ...answers]) question.abort(ANEW);
  const hung = pictures().filter(({ complete }) => !complete);
  const fonts = [...document.fonts].filter(({ status }) => status === 'loading');
  queueMicrotask(() => {
    renew(hung);
    renewRules(fonts);
  });
}

/**
 * Code and pictures that hang can't be given up singly: all requests of this window and its frames end, as soon as nothing
 * is lost by it.
 */
async function endRequests(life: AbortSignal, isBusyElsewhere = () => false): Promise<void> {
  for (; !life.aborted; await pause(LOOK)) {
    if (changes.size > 0 || isBusyElsewhere()) continue;
    giveUpQuestions();
    return window.stop();
  }
}

/** In ms after the return: the browser may first take connections that lay idle, and died with the line. */
const LOOKS = [0, 3000];

/** What each of the two applications adds to the rules below. */
interface OwnHalf {
  /** Resolves with whether connections hang although code and questions don't. */
  areHeld?(life: AbortSignal): Promise<boolean>;
  /** Whether another window is saving something that would be cut off. */
  isBusyElsewhere?(): boolean;
  /** False where only questions may be ended, and not all requests. */
  mayEnd?(): boolean;
}

/**
 * A request over a line that has died may hang for as long as the line was gone, and hold up the following ones. With
 * this function it is sent anew once there is a line, and the code that sent it needs to do nothing. It doesn't wait
 * for `line`, for the server may know this client only when some of it has been answered.
 */
export function outliveDeadConnections({ on }: Pick<LiveSocket, 'on'>, half: OwnHalf = {}): void {
  const { areHeld = async () => false, isBusyElsewhere, mayEnd = () => true } = half;
  /** Aborts when the line is lost again. */
  let life: AbortController | undefined;
  on('disconnect', () => {
    life?.abort();
    life = new AbortController();
  });
  on('connect', async () => {
    if (!life) return;
    const { signal } = life;
    for (const doubt of forms) doubt();
    renew(pictures().filter(({ complete, naturalWidth }) => complete && naturalWidth === 0));
    for (const look of LOOKS) setTimeout(() => questions.forEach((question) => question.abort(ANEW)), look);
    if (!canEndRequests() || !mayEnd()) return;
    const isHung = isCodeHung(signal);
    if ((await areHeld(signal)) || (await isHung)) await endRequests(signal, isBusyElsewhere);
  });
}
