import type { CustomField, FieldValue } from '../../../src/protocol/customFields.ts';
import type { MachineType } from '../../../src/protocol/machines.ts';
import type { Skill } from '../../../src/protocol/skills.ts';
import type { Records } from '../../core/records.ts';

export interface StoredMachine {
  _id: string;
  name: string;
  description: string;
  /** Ids of the type, the teams and the fields. */
  type: string;
  teams: string[];
  fields: { field: string; value: FieldValue }[];
}

export const openSkills = (records: Records) => records.table<Skill>('customFields');
export const openFields = (records: Records) => records.table<CustomField>('newCustomFields');
export const openMachineTypes = (records: Records) => records.table<MachineType>('machineTypes');
export const openMachines = (records: Records) => records.table<StoredMachine>('machines');
