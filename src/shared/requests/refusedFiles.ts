import { exchange, type Waiting } from './exchange.ts';

/** The configured server, and the sign-in that it alone may have. */
interface Access {
  server: string;
  token: string | null;
}

const REFUSED = 'file:refused';

interface Question {
  address: string;
  content?: Promise<Blob>;
}

let accessNow: () => Access = () => ({ server: '', token: null });

/** Drops the files of elements that are gone. */
const copies = new FinalizationRegistry<string>((address) => URL.revokeObjectURL(address));

/** Where the pages come from the server itself, a cookie says who asks. */
function isOpenedByToken(address: string): boolean {
  const { server, token } = accessNow();
  if (!server || !token || !URL.canParse(address)) return false;
  const { origin, href } = new URL(address);
  return origin !== location.origin && href.startsWith(new URL(`${server}/`, location.href).href);
}

/** Reads a file that the server refuses to an element, which can't send the sign-in token. */
export async function readRefused(address: string, onProgress?: Waiting['onProgress']): Promise<Blob> {
  if (!isOpenedByToken(address)) {
    // The PDF page has no sign-in: the page around it does.
    const question: Question = { address };
    window.frameElement?.dispatchEvent(new CustomEvent(REFUSED, { bubbles: true, detail: question }));
    if (question.content) return question.content;
    throw new Error('No sign-in opens this file.');
  }
  const headers = new Headers({ Authorization: `Bearer ${accessNow().token}` });
  const { status, data } = await exchange(address, { method: 'GET', headers }, { isFile: true, onProgress });
  if (data instanceof Blob) return data;
  throw new Error(`HTTP ${status}`);
}

/** Nobody downloads a whole film for its first picture. */
const isPreview = (element: Element) =>
  element instanceof HTMLVideoElement && element.muted && element.preload === 'metadata';

/** A film plays only once it is here as a whole. */
async function load(address: string, player: Element | null): Promise<Blob | undefined> {
  if (!(player instanceof HTMLVideoElement)) return readRefused(address).catch(() => undefined);
  const picture = import('./loadingPicture.ts');
  let isLoading = true;
  const show = (loaded: number, total: number) =>
    void picture.then(({ draw }) => isLoading && draw(player, loaded, total)).catch(() => {});
  show(0, 0);
  try {
    return await readRefused(address, show).catch(() => undefined);
  } finally {
    isLoading = false;
    player.removeAttribute('poster');
  }
}

async function loadAnew(event: Event) {
  const { target: element, isTrusted } = event;
  const isLoading =
    element instanceof HTMLImageElement ||
    element instanceof HTMLMediaElement ||
    element instanceof HTMLSourceElement;
  if (!isLoading || !isTrusted || isPreview(element) || !isOpenedByToken(element.src)) return;
  // Elements don't tell why they failed. Nobody hears of it before the second try.
  event.stopImmediatePropagation();
  const address = element.src;
  const player = element instanceof HTMLSourceElement ? element.parentElement : element;
  const content = await load(address, player);
  if (element.src !== address) return;
  if (!content) return void element.dispatchEvent(new Event('error'));
  const copy = URL.createObjectURL(content);
  copies.register(element, copy);
  element.src = copy + new URL(address).hash;
  if (player !== element && player instanceof HTMLMediaElement) player.load();
}

/** Lets an element that is on no page show or play such files, too. */
export function followRefusal(element: EventTarget): void {
  element.addEventListener('error', (event) => void loadAnew(event), true);
}

/** Pictures, players and documents of this window get the files that the server gives to its users only. */
export function openRefusedFiles(access: () => Access): void {
  accessNow = access;
  followRefusal(window);
  window.addEventListener(REFUSED, (event) => {
    const question = (event as CustomEvent<Question>).detail;
    question.content = readRefused(question.address);
  });
}
