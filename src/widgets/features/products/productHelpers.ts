/*
 * Collects the files of a product or category, and compares two states of the editor or browser to
 * tell whether a part must be drawn again. Lists are compared by position and content, so a mere
 * copy counts as unchanged while [a, b] turned into [b, a] counts as changed. Texts are compared
 * by identity, which works only as long as an edit creates a new map instead of altering the old
 * one.
 */
import type { MediaFile } from '../../../protocol/files.ts';
import type { LinkButton } from '../../../protocol/products.ts';
import type { EditedProduct, EditedSection } from './records.ts';

interface Files {
  avatar: MediaFile | null;
  sections?: { files: MediaFile[] }[];
}

/** The files of a product or a category. */
export const filesOf = ({ avatar, sections = [] }: Files): MediaFile[] => [
  ...(avatar ? [avatar] : []),
  ...sections.flatMap(({ files }) => files),
];

/** A list that the previous record didn't have counts as unchanged. */
const listChanged = <Entry>(
  previous: Entry[] | undefined,
  next: Entry[] = [],
  isSame: (one: Entry, other: Entry) => boolean = Object.is,
): boolean =>
  previous !== undefined &&
  (previous.length !== next.length || previous.some((entry, position) => !isSame(entry, next[position]!)));

/**
 * Only the id counts: a record that keeps its id but has a new title is taken as the same.
 */
const isSameRecord = (one: { _id: string }, other: { _id: string }) => one._id === other._id;
const isSameLink = (one: LinkButton, other: LinkButton) => one.label === other.label && one.url === other.url;

/** The `…Changed` tests tell an editor's part whether to draw again. Every edit of a text replaces its map. */
export const sectionChanged = (previous: Partial<EditedSection>, next: Partial<EditedSection>): boolean =>
  previous.name !== next.name ||
  previous.description !== next.description ||
  listChanged(previous.files, next.files, (one, other) => one.id === other.id) ||
  listChanged(previous.linkButtons, next.linkButtons, isSameLink) ||
  listChanged(previous.pendingLinkButtons, next.pendingLinkButtons, isSameLink) ||
  listChanged(previous.instructions, next.instructions, isSameRecord) ||
  listChanged(previous.pendingInstructions, next.pendingInstructions, isSameRecord) ||
  listChanged(previous.models, next.models) ||
  listChanged(previous.pendingModels, next.pendingModels);

interface EditorOffers {
  selectedLocale: string;
  requestingInstructions?: boolean;
  requestingModels?: boolean;
  instructions: { _id: string }[];
  models: { _id: string }[];
}

/**
 * Takes just the fields named here, so a component that relies on this test isn't redrawn for a
 * change elsewhere in the state. A flag going from undefined to false does count as a change.
 */
export const productEditorChanged = (previous: EditorOffers, next: EditorOffers): boolean =>
  previous.selectedLocale !== next.selectedLocale ||
  previous.requestingInstructions !== next.requestingInstructions ||
  previous.requestingModels !== next.requestingModels ||
  listChanged(previous.instructions, next.instructions, isSameRecord) ||
  listChanged(previous.models, next.models, isSameRecord);

/**
 * Leaves out the sections, so an edit inside one doesn't make the base count as changed.
 */
type ProductBase = Omit<EditedProduct, 'sections'>;

export const productBaseChanged = (previous: ProductBase, next: ProductBase): boolean =>
  previous.avatar !== next.avatar ||
  previous.name !== next.name ||
  previous.description !== next.description ||
  previous.detailedDescription !== next.detailedDescription;

interface Selection {
  selectedCategories: string[];
}

/**
 * Category ids are strings, so the default `Object.is` compares them by value.
 */
export const browserChanged = (previous: Selection, next: Selection): boolean =>
  listChanged(previous.selectedCategories, next.selectedCategories);
