import type { Instruction } from '../../../../protocol/instructions.ts';
import type { ProductReference } from '../../../../protocol/products.ts';
import type { TranslationService } from '../../../app/translations.ts';
import type { Listed } from '../../listing/listView.ts';
import { publishedTexts } from '../../listing/publishedTexts.ts';

/** Named as in their texts' keys. */
export const FILTERS = [
  'finalizedInstructions',
  'nonFinalizedInstructions',
  'myInstructions',
  'sharedInstructions',
] as const;

export type Filter = (typeof FILTERS)[number];

/** An instruction as the list writes it. */
export interface Summary {
  id: string;
  title: string;
  description: string;
  creator: string;
  date: string | number;
  imageId?: string;
  isMine: boolean;
}

type Words = Pick<TranslationService, 'getTranslation' | 'dateToString'>;

/** The instructions that the user has created or was given by name. A team's don't show here. */
export function listedFor(
  userId: string | undefined,
  instructions: Instruction[],
  { getTranslation, dateToString }: Words,
): Listed<Summary, Filter>[] {
  if (!userId) return [];
  // A record that lacks a part, such as the creator who has left, must not take the list down.
  return instructions.flatMap(({ _id: id, ...stored }: Partial<Instruction> & { _id: string }) => {
    const date = stored.date ?? '';
    const isMine = stored.creator?._id === userId;
    const isShared = stored.sharedWithUsers?.includes(userId) === true;
    if (!isMine && !isShared) return [];
    const title = getTranslation(publishedTexts(stored.title, stored.locales));
    const description = getTranslation(publishedTexts(stored.description, stored.locales));
    const creator = stored.creator?.name ?? '';
    return {
      entry: { id, title, description, creator, date, imageId: stored.avatar?.[0]?.id, isMine },
      name: title,
      date,
      texts: [id, title, description, dateToString(date), creator],
      is: {
        finalizedInstructions: stored.finalized === true,
        nonFinalizedInstructions: stored.finalized !== true,
        myInstructions: isMine,
        sharedInstructions: isShared,
      },
    };
  });
}

export type CardAction = 'reference' | 'export' | 'edit' | 'delete';

export interface Viewer {
  isExpert: boolean;
  /** The team has `PRODUCTS_CARE`. */
  caresForProducts: boolean;
  /** A phone or a tablet. */
  isMobile: boolean;
  isNarrow: boolean;
}

/** What a card offers beside Start, in this order. */
export function actionsOf(
  isMine: boolean,
  { isExpert, caresForProducts, isMobile, isNarrow }: Viewer,
): CardAction[] {
  const offers: [CardAction, boolean][] = [
    ['reference', isExpert && caresForProducts],
    ['export', isExpert && !isMobile && !isNarrow],
    ['edit', isExpert],
    ['delete', isMine && (isExpert || isNarrow)],
  ];
  return offers.filter(([, isOffered]) => isOffered).map(([action]) => action);
}

/** A section, with its product's id. */
export interface LinkedSection {
  id: string;
  parent: string;
}

const isLinked = (references: ProductReference[], { id, parent }: LinkedSection) =>
  references.some((product) => product.id === parent && product.sections.includes(id));

const linkedIn = (references: ProductReference[]): LinkedSection[] =>
  references.flatMap(({ id: parent, sections }) => sections.map((id) => ({ id, parent })));

/** The links as they are `now`, with what somebody has ticked and unticked since they were `before`. */
export function withChanges(
  now: ProductReference[],
  before: ProductReference[],
  mine: ProductReference[],
): ProductReference[] {
  const added = linkedIn(mine).filter((section) => !isLinked(before, section) && !isLinked(now, section));
  const removed = linkedIn(before).filter((section) => !isLinked(mine, section) && isLinked(now, section));
  return [...added, ...removed].reduce(toggleSection, now);
}

/** A product whose last section goes is no longer named. */
export function toggleSection(
  references: ProductReference[],
  { id, parent }: LinkedSection,
): ProductReference[] {
  if (!references.some((product) => product.id === parent))
    return [...references, { id: parent, sections: [id] }];
  return references.flatMap((product) => {
    if (product.id !== parent) return product;
    const others = product.sections.filter((section) => section !== id);
    const sections = product.sections.includes(id) ? others : [...others, id];
    return sections.length > 0 ? { id: parent, sections } : [];
  });
}
