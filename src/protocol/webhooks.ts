/** One value in a request that an event sends. */
export interface HookParameter {
  /** Taken from the event's data: the field `key` of the object `source`. */
  isDynamic: boolean;
  source: string;
  key: string;
  /** The fixed value, or a text in which "$(key)" stands for the dynamic one. */
  value: string;
  dataType: 'String' | 'Number';
  /** What the previews show. */
  example: string;
  /** The name of the header, for a parameter that is one. */
  headerKey?: string;
}

export type HookParameters = Record<'header' | 'path' | 'body', HookParameter[]>;

/** The server sends a request whenever the event happens. */
export interface HookRecord {
  /** 0 until it is stored. */
  _id: string | 0;
  hookComponent: string | null;
  hookType: string | null;
  description: string;
  active: boolean;
  url: string;
  method: 'POST' | 'GET';
  parameters: HookParameters;
}

/** A part of the server that has events. */
export interface HookComponent {
  name: string;
  hookTypes: string[];
  /** Added to every request. */
  hookParameter: { name: string; example: string };
}

declare module './contract.ts' {
  interface Rest {
    'GET /api/hooks/': { answer: HookRecord[] };
    'POST /api/hooks/': { body: HookRecord; answer: unknown };
    'PUT /api/hooks/:id': { body: HookRecord; answer: unknown };
    'DELETE /api/hooks/:id': { body: HookRecord; answer: unknown };
    'GET /api/hookcomponents': { answer: HookComponent[] };
    'GET /api/hookcomponents/:name': { answer: HookComponent };
  }
}
