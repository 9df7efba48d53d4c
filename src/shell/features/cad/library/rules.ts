import {
  CAD_QUALITIES,
  CONVERTING_STATES,
  type CadModelFile,
  type CadModelMetadata,
  type CadQuality,
  type CadScene,
} from '../../../../protocol/cadModels.ts';
import { writeSortable } from '../../../../shared/dates.ts';
import { searchable } from '../../../../shared/rules/searchable.ts';
import { isOwn, kindOf, newestFirst, thumbnailsIn } from '../../files/rules.ts';

const { ERROR, FINISHED } = CONVERTING_STATES;

const STATE_TEXTS = {
  [CONVERTING_STATES.ERROR]: 'dialog.cadManager.models.state.error',
  [CONVERTING_STATES.FINISHED]: 'dialog.cadManager.models.state.finished',
  [CONVERTING_STATES.CONVERTLQ]: 'dialog.cadManager.models.state.convertlq',
  [CONVERTING_STATES.CONVERTMIXED]: 'dialog.cadManager.models.state.convertmixed',
  [CONVERTING_STATES.CONVERTHQ]: 'dialog.cadManager.models.state.converthq',
  [CONVERTING_STATES.SENDLQ]: 'dialog.cadManager.models.state.sendlq',
  [CONVERTING_STATES.SENDMIXED]: 'dialog.cadManager.models.state.sendmixed',
  [CONVERTING_STATES.SENDHQ]: 'dialog.cadManager.models.state.sendhq',
  [CONVERTING_STATES.READING]: 'dialog.cadManager.models.state.reading',
  [CONVERTING_STATES.START_CONVERTING]: 'dialog.cadManager.models.state.start_converting',
  [CONVERTING_STATES.IN_QUEUE]: 'dialog.cadManager.models.state.in_queue',
  [CONVERTING_STATES.SERVER_IS_NOT_RESPONDING]: 'dialog.cadManager.models.state.server_is_not_responding',
  [CONVERTING_STATES.SERVER_IS_NOT_CONFIGURED]: 'dialog.cadManager.models.state.server_is_not_configured',
} as const;

/** With more parts than these, phones and glasses start on the low quality. */
const MOST_PARTS_ON_PHONES = 200;

export const stateOf = ({ status }: CadModelMetadata) =>
  status?.state === 'FINISHED' ? FINISHED : status?.state;

export const knownState = (metadata: CadModelMetadata) =>
  Object.values(CONVERTING_STATES).find((state) => state === stateOf(metadata));

/** The key of what a card says about the conversion; of a state that nobody knows, the error's. */
export const clientState = (metadata: CadModelMetadata) => STATE_TEXTS[knownState(metadata) ?? ERROR];

export const isConverting = (metadata: CadModelMetadata) =>
  Boolean(metadata.status) && stateOf(metadata) !== FINISHED && stateOf(metadata) !== ERROR;

export const percentOf = ({ status }: CadModelMetadata) =>
  status?.totalMeshes ? Math.round((100 * (status.currentMesh ?? 0)) / status.totalMeshes) || 0 : 0;

export const pictureAddress = (server: string, id: string) =>
  `${server}/api/cadModels/get/${encodeURIComponent(id)}`;

/** The model's type, its picture, and the stock one of its type. */
export function classify({ filename, metadata: { thumbnail } }: CadModelFile, server: string) {
  const ending = filename.slice(-4).toLowerCase();
  const type = /ste?p/.test(ending) ? 'stp' : ending.includes('glb') ? 'glb' : 'unknown';
  const stockIcon = `assets/icons/fileManagement/icon_${type === 'unknown' ? 'default' : type}.png`;
  return {
    type,
    stockIcon,
    icon: thumbnail && type !== 'unknown' ? pictureAddress(server, thumbnail) : stockIcon,
  };
}

/** "2024-04-05 13:07"; nothing for a record without a date. */
export const uploadTimeOf = ({ uploadDate }: Pick<CadModelFile, 'uploadDate'>): string =>
  writeSortable(new Date(uploadDate ?? ''));

export const hasQuality = ({ status, converted }: CadModelMetadata, quality: CadQuality) =>
  Boolean(status) && (converted?.[CAD_QUALITIES[quality].variant] ?? null) !== null;

export function preselectedQuality(
  metadata: CadModelMetadata,
  isPhoneOrGlasses: boolean,
): CadQuality | undefined {
  const quality = isPhoneOrGlasses && (metadata.status?.totalMeshes ?? 0) > MOST_PARTS_ON_PHONES ? '2' : '0';
  return hasQuality(metadata, quality) ? quality : undefined;
}

export interface Listing {
  models: readonly CadModelFile[];
  scenes: readonly CadScene[];
}

/** The server's one list as two. A record that is too odd to show is left out. */
export function listingOf(entries: readonly (CadModelFile | CadScene)[]): Listing {
  const sound = entries.filter((entry) => entry?._id && typeof entry.filename === 'string' && entry.metadata);
  const isScene = (entry: CadModelFile | CadScene): entry is CadScene => kindOf(entry) === 'image';
  return { models: sound.filter((entry) => !isScene(entry)), scenes: sound.filter(isScene) };
}

/** Whether each word of a search stands in one of the texts. */
export const hasWords = (texts: readonly string[], search: string) =>
  searchable(search)
    .split(' ')
    .every((word) => texts.some((text) => searchable(text).includes(word)));

export const sceneName = ({ filename }: CadScene) => filename.slice('thumb_'.length);

const isOfModel = ({ metadata }: CadScene, { _id }: CadModelFile) =>
  String(metadata.originalModel).includes(_id);

/** The thumbnails that fit the search, newest first. The model's name counts as part of theirs. */
function foundThumbnails(scenes: readonly CadScene[], search: string, model = ''): CadScene[] {
  const fits = ({ filename }: CadScene) => hasWords([filename, model], search);
  return newestFirst(thumbnailsIn(scenes).filter(fits));
}

/** The thumbnails of a model's scenes. */
export const scenesOf = (model: CadModelFile, scenes: readonly CadScene[], search: string) =>
  foundThumbnails(
    scenes.filter((scene) => isOfModel(scene, model)),
    search,
    model.filename,
  );

interface Facts {
  own: boolean;
  isShared: boolean;
  isLinked: boolean;
}

interface FilterRecord {
  text: string;
  keeps(facts: Facts): boolean;
  needsProducts?: boolean;
}

export type Filter = 'all' | 'own' | 'sharedForMe' | 'sharedByMe' | 'linked' | 'unlinked';

export const FILTERS: (FilterRecord & { name: Filter })[] = [
  { name: 'all', text: 'dialog.filemanager.option.showAll', keeps: () => true },
  { name: 'own', text: 'dialog.filemanager.option.showOwn', keeps: ({ own }) => own },
  { name: 'sharedForMe', text: 'dialog.filemanager.option.sharedForMe', keeps: ({ own }) => !own },
  {
    name: 'sharedByMe',
    text: 'dialog.filemanager.option.showSharedByMe',
    keeps: ({ own, isShared }) => own && isShared,
  },
  {
    name: 'linked',
    text: 'dialog.filemanager.option.linked',
    keeps: ({ isLinked }) => isLinked,
    needsProducts: true,
  },
  {
    name: 'unlinked',
    text: 'dialog.filemanager.option.unlinked',
    keeps: ({ isLinked }) => !isLinked,
    needsProducts: true,
  },
];

/** The thumbnails of scenes whose model was deleted, or is not shared with this person. */
export function scenesWithoutModel(
  { models, scenes }: Listing,
  filter: Filter,
  search: string,
  userID: string | undefined,
): CadScene[] {
  const { keeps, needsProducts } = FILTERS.find(({ name }) => name === filter)!;
  if (needsProducts) return [];
  const left = scenes.filter((scene) => !models.some((model) => isOfModel(scene, model)));
  return foundThumbnails(left, search).filter((scene) =>
    keeps({
      own: isOwn(scene, userID),
      isShared: Boolean(scene.metadata.sharedWith?.length),
      isLinked: false,
    }),
  );
}

export function filterModels(
  { models, scenes }: Listing,
  filter: Filter,
  search: string,
  userID: string | undefined,
) {
  const isFound = (model: CadModelFile) =>
    hasWords([model.filename], search) || scenesOf(model, scenes, search).length > 0;
  const isKept = (model: CadModelFile) =>
    FILTERS.find(({ name }) => name === filter)?.keeps({
      own: isOwn(model, userID),
      isShared: Boolean(model.metadata.sharedWith?.length),
      isLinked: Boolean(model.metadata.productReferences?.length),
    });
  return models.filter((model) => isFound(model) && isKept(model));
}
