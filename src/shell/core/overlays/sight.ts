/** What opens above a page says of itself which kind it is. */
export type Kind =
  /** A call that rings, or a question: neither another dialog nor a call takes its place. */
  | 'mustAnswer'
  /** Any member of a call may open it for all of them. */
  | 'sharedTool'
  /** It holds work that is no form, such as a drawing. Others open above it, and nothing is lost when it makes way. */
  | 'ownWork'
  | 'own';

/** What takes the place of dialogs: a page, also that of a call; a panel above a call; another dialog. */
export type Coming = 'page' | 'panelOfCall' | 'dialog';

const STAYING: Record<Coming, readonly Kind[]> = {
  page: ['mustAnswer'],
  panelOfCall: ['mustAnswer', 'sharedTool', 'ownWork'],
  dialog: ['mustAnswer', 'ownWork'],
};

/** What becomes of an open dialog. One that goes aside comes back as it was left. */
export function fateOf(kind: Kind, hasText: boolean, coming: Coming): 'stays' | 'goes aside' | 'closes' {
  if (STAYING[coming].includes(kind)) return 'stays';
  return hasText || kind === 'ownWork' ? 'goes aside' : 'closes';
}

/** What fills the screen of a call: a dialog, the conference below it, or half of each. */
export type Layout = 'dialog' | 'both' | 'conference';

/** What the conference waits for: an answer before anything else, or one that leaves time for the user's own things. */
export type Asking = 'question' | 'request';

/** What an open dialog may take of the screen. */
export interface Place {
  /** It is out of reach until what comes before it has been answered. */
  isAside: boolean;
  /** No question stands in its way. */
  mayFill: boolean;
  /** There is no room for the conference beside it. */
  isTight: boolean;
}

interface Open {
  options: { kind?: Kind; multiple?: boolean };
  wish?: Layout;
}

interface Situation<Dialog> {
  /** The topmost stands last. */
  open: readonly Dialog[];
  asking?: Asking;
  /** The screen is too small for a dialog beside the conference. */
  isSmall: boolean;
}

function placeOf({ options: { kind, multiple } }: Open, below: readonly Open[], situation: Situation<Open>) {
  const { asking, isSmall } = situation;
  const has = (other: Kind) => below.some(({ options }) => options.kind === other);
  const mayFill = kind === 'mustAnswer' || !(kind === 'sharedTool' ? asking : asking === 'question');
  // Beside a tool only the conference fits, not what lies between them.
  const isTight = isSmall || (!asking && kind === 'sharedTool' && has('ownWork'));
  return { isAside: (isTight && !mayFill) || (!multiple && has('mustAnswer')), mayFill, isTight };
}

/** Without a wish a dialog covers the conference like any page, unless that asks something. */
export function layoutOf({ mayFill, isTight }: Place, wish?: Layout): Layout {
  if (wish === 'conference' || (wish === 'both' && !isTight)) return wish;
  if (mayFill) return 'dialog';
  return isTight ? 'conference' : 'both';
}

/** What the person sees now. */
export function sightOf<Dialog extends Open>(situation: Situation<Dialog>) {
  const { open } = situation;
  const places: Place[] = open.map((dialog, place) => placeOf(dialog, open.slice(0, place), situation));
  const layouts = places.map((place, index) =>
    place.isAside ? 'conference' : layoutOf(place, open[index]!.wish),
  );
  return {
    /** In the order of the dialogs. */
    places,
    /** The dialog in front; none where that is the page. */
    front: open[layouts.findLastIndex((layout) => layout !== 'conference')],
    isPageCovered: layouts.includes('dialog'),
  };
}
