import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { memberOf, type Conference } from '../calls/conference/memory.ts';
import { isOwnOrShared } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createModels } from './models.ts';
import { createScenes } from './scenes.ts';

/** Decides who may open a model or a scene: for good, or as a member of a call while it runs. */
export function createRights({ service }: Pick<Platform, 'service'>) {
  const conferences = service(createConferences);
  const fileStore = service(createFileStore);
  const models = service(createModels);
  const scenes = service(createScenes);
  const grants = new WeakMap<Conference, Set<string>>();

  function callOf(callID: string, member: string) {
    const conference = conferences.find(callID);
    return conference && memberOf(conference, member) ? conference : undefined;
  }

  /** A scene shows its model's parts: to have the scene alone is not enough. */
  function mayOpen(id: string, user: StoredUser) {
    const scene = scenes.get(id);
    if (!scene) return models.maySee(id, user);
    const picture = fileStore.get(id);
    return picture !== undefined && isOwnOrShared(picture, user) && models.maySee(scene.originalModel, user);
  }

  return {
    mayOpen,
    isInCall: (callID: string, member: string) => callOf(callID, member) !== undefined,
    /** False unless both are in the call and the giver may open it. */
    give(callID: string, member: string, id: string, giver: StoredUser): boolean {
      const conference = callOf(callID, giver.email) && callOf(callID, member);
      if (!conference || !mayOpen(id, giver)) return false;
      grants.set(conference, (grants.get(conference) ?? new Set<string>()).add(`${id}/${member}`));
      return true;
    },
    wasGiven(callID: string, member: string, id: string): boolean {
      const conference = callOf(callID, member);
      return Boolean(conference && grants.get(conference)?.has(`${id}/${member}`));
    },
  };
}
