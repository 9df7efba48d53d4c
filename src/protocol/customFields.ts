export const FIELD_TYPES = ['text', 'textarea', 'number', 'date', 'reference'] as const;
export const RELATIONS = ['machines', 'user', 'teams', 'calls'] as const;
export const REFERENCES = ['teams', 'users'] as const;

export type FieldType = (typeof FIELD_TYPES)[number];
/** The kinds of record that can have a field. */
export type Relation = (typeof RELATIONS)[number];
export type ReferenceTarget = (typeof REFERENCES)[number];

export interface FieldOptions {
  /** The bounds of a number or, as ISO text, of a date. The empty text and null mean no bound. */
  minValue?: number | string | null;
  maxValue?: number | string | null;
  /** What a reference leads to, and whether to several. */
  reference?: ReferenceTarget;
  multipleValues?: boolean;
}

/** A field that administrators give to machines and other records. */
export interface CustomField {
  _id: string;
  type: FieldType;
  required: boolean;
  /** The name by language code. The English one is always there. */
  name: Record<string, string>;
  options: FieldOptions;
  for: Relation[];
}

/** What a reference holds: teams or users. */
export interface Reference {
  _id: string;
  name: string;
}

/** A date is an ISO text. */
export type FieldValue = string | number | Reference[] | null;

declare module './contract.ts' {
  interface Rest {
    'GET /api/newCustomFields': { answer: CustomField[] };
    'GET /api/newCustomFields/type/machines': { answer: CustomField[] };
    'POST /api/newCustomFields': { body: Omit<CustomField, '_id'>; answer: unknown };
    'PUT /api/newCustomFields/:id': { body: CustomField; answer: unknown };
    'DELETE /api/newCustomFields/:id': { answer: unknown };
    /** Any collection whose records have a name: what a reference can lead to. */
    'GET /api/:collection': { answer: Reference[] };
  }
}
