import type {
  CadModelMetadata,
  CadModelStatus,
  CadSceneMetadata,
  CadVariant,
} from '../../../src/protocol/cadModels.ts';
import type { Records } from '../../core/records.ts';
import type { Source } from './convert/job.ts';

/** Clients know by this type of its file that a notification is about a model. */
export const MODEL_TYPE = 'application/octet-stream';

/** What is known of a model beside its upload, a stored file of the same id, which holds owner, shares and thumbnail. */
export interface StoredModel {
  _id: string;
  source: Source;
  status: CadModelStatus;
  /** Ids of stored files. */
  variants: Partial<Record<CadVariant, string>>;
  productReferences: NonNullable<CadModelMetadata['productReferences']>;
}

/** What is known of a scene beside its picture, a stored file of the same id. */
export interface StoredScene extends Pick<
  CadSceneMetadata,
  'quality' | 'startParams' | 'fixedBox' | 'fixedScale'
> {
  _id: string;
  originalModel: string;
  deleteObjects: number[];
}

export const openModels = (records: Records) => records.table<StoredModel>('cadModels');

export const openScenes = (records: Records) => records.table<StoredScene>('cadScenes', 'originalModel');
