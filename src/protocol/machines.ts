import type { CustomField, FieldValue } from './customFields.ts';

/** Which fields machines of a kind have. */
export interface MachineType {
  _id: string;
  name: string;
  description: string;
  /** Ids of the fields, in their order. */
  fields: string[];
}

export interface Machine {
  _id: string;
  name: string;
  description: string;
  type?: MachineType | null;
  teams: { _id: string; name: string }[];
  /** A field that was deleted has no record any more. */
  fields: { field?: CustomField | null; value?: FieldValue }[];
  /** The client's own summary of the values. It travels with the invitation to a call. */
  readableFields?: string;
}

/** The same with ids in place of the records. */
export interface MachineForm extends Omit<Machine, '_id' | 'type' | 'teams' | 'fields'> {
  _id?: string;
  /** The record where nobody chose another type. */
  type: string | MachineType;
  teams: string[];
  fields: { field: string; value: FieldValue }[];
}

declare module './contract.ts' {
  interface Rest {
    'GET /api/machineTypes': { answer: MachineType[] };
    'POST /api/machineTypes': { body: Omit<MachineType, '_id'>; answer: unknown };
    'PUT /api/machineTypes/:id': { body: Omit<MachineType, '_id'>; answer: unknown };
    'DELETE /api/machineTypes/:id': { answer: unknown };
    'GET /api/machines/': { answer: Machine[] };
    'POST /api/machines': { body: MachineForm; answer: unknown };
    'PUT /api/machines/:id': { body: MachineForm; answer: unknown };
    'DELETE /api/machines/:id': { answer: unknown };
  }
}
