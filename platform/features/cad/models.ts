import { CONVERTING_STATES, type CadModelFile } from '../../../src/protocol/cadModels.ts';
import type { FromServer } from '../../../src/protocol/contract.ts';
import type { FileRecord } from '../../../src/protocol/files.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import type { Payload } from '../../core/sockets.ts';
import { createAccounts } from '../account/accounts.ts';
import { successorOf } from '../account/successors.ts';
import { createFileAccess, isOwnOrShared } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';
import { openModels, type StoredModel } from './table.ts';

type References = StoredModel['productReferences'];

export const isConverting = ({ status }: StoredModel) =>
  status.state !== CONVERTING_STATES.FINISHED && status.state !== CONVERTING_STATES.ERROR;

function described({ metadata = {}, ...file }: FileRecord, model: StoredModel): CadModelFile {
  const { owner, sharedWith = [], callID, thumbnail = null } = metadata;
  const { status, variants, productReferences } = model;
  const converted = { lq: null, mix: null, hq: null, ...variants };
  const fileMulterPath = `uploads/${file._id}`;
  return {
    ...file,
    metadata: { owner, sharedWith, callID, thumbnail, productReferences, status, converted, fileMulterPath },
  };
}

/** The 3D models, who sees them, and the news of them. */
export function createModels({
  records,
  presence,
  service,
}: Pick<Platform, 'records' | 'presence' | 'service'>) {
  const fileStore = service(createFileStore);
  const table = openModels(records);
  const linkRules: ((references: References, user: StoredUser) => boolean)[] = [];
  const followers: ((id: string, owner?: string) => void | Promise<void>)[] = [];

  function get(id: string): CadModelFile | undefined {
    const model = table.get(id);
    const file = model && fileStore.get(id);
    return file && described(file, model);
  }

  function maySee(id: string, user: StoredUser): boolean {
    const model = table.get(id);
    const file = model && fileStore.get(id);
    if (!file) return false;
    const { productReferences } = model;
    const isLinked = productReferences.length > 0 && linkRules.some((sees) => sees(productReferences, user));
    return isOwnOrShared(file, user) || isLinked;
  }

  function tell<Name extends keyof FromServer>(
    isFor: (user: StoredUser) => boolean,
    event: Name,
    ...payload: Payload<Name>
  ) {
    for (const user of records.users.all()) {
      if (presence.clientOf(user.email) && isFor(user)) presence.send(user.email, event, ...payload);
    }
  }

  /** Tells the people who have or had one of the files in their list. */
  const tellOfList = (...files: FileRecord[]) =>
    tell((user) => files.some((file) => isOwnOrShared(file, user)), 'cadModels:updatedModel');

  service(createFileAccess).keep({
    holds: ({ _id }) => table.get(_id) !== undefined,
    mayRead: ({ _id }, user) => maySee(_id, user),
    mayDelete: ({ metadata }, user) => metadata?.owner === user._id,
  });

  fileStore.onShared((file, before) => {
    if (table.get(file._id) || file.metadata?.cadScene) tellOfList(file, before);
  });

  fileStore.onRemoved(async (file) => {
    const model = table.get(file._id);
    if (!model) return;
    table.remove(file._id);
    for (const follow of followers) await follow(file._id, file.metadata?.owner);
    for (const id of Object.values(model.variants)) await fileStore.remove(id);
    tellOfList(file);
  });

  /** What others use needs somebody who can share and withdraw it. */
  function passOn(file: FileRecord, formerTeams: string[] = []) {
    const { sharedWith = [] } = file.metadata ?? {};
    const model = table.get(file._id);
    if (!model || sharedWith.length + model.productReferences.length === 0) return;
    const owner = successorOf({ sharedWithUsers: sharedWith, formerTeams }, records.users.all())?._id;
    if (!owner) return;
    const others = sharedWith.filter((id) => id !== owner);
    tellOfList(fileStore.update({ ...file, metadata: { ...file.metadata, owner, sharedWith: others } }));
  }

  // Earlier versions left models with owners whose accounts were deleted.
  for (const { _id } of table.all()) {
    const file = fileStore.get(_id);
    if (file && !records.users.get(file.metadata?.owner ?? '')) passOn(file);
  }

  service(createAccounts).on('deleted', ({ _id, team = '', teams }) => {
    for (const file of fileStore.ofOwner(_id)) passOn(file, [team, ...teams]);
  });

  return {
    get,
    all: () => table.all().flatMap(({ _id }) => get(_id) ?? []),
    maySee,
    tellOfList,
    /** Changes how a conversion stands, and tells all who see the model. */
    advance(id: string, change: Partial<Pick<StoredModel, 'status' | 'variants'>>) {
      const model = table.get(id);
      if (model) table.save({ ...model, ...change, status: { ...model.status, ...change.status } });
      const { metadata } = get(id) ?? {};
      if (metadata)
        tell((user) => maySee(id, user), 'cadModels:cadModelStateUpdated', { fileID: id, metadata });
    },
    /** False when the model is gone, or has one already. */
    setThumbnail(id: string, thumbnail: string): boolean {
      const file = fileStore.get(id);
      if (!file || file.metadata?.thumbnail) return false;
      fileStore.update({ ...file, metadata: { ...file.metadata, thumbnail } });
      tell((user) => maySee(id, user), 'cadModels:updatedModel', { model: id, thumbnail });
      return true;
    },
    /** The product sections that offer the model. */
    setReferences(id: string, productReferences: References) {
      const model = table.get(id);
      if (model) table.save({ ...model, productReferences });
    },
    /** People who see a product may open the models that it links. */
    openLinkedTo: (sees: (typeof linkRules)[number]) => void linkRules.push(sees),
    onRemoved: (follow: (typeof followers)[number]) => void followers.push(follow),
  };
}
