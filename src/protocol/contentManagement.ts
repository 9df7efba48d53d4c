/** One language of a template. */
export interface LanguageContent {
  language: string;
  /** What the privacy page calls the template. */
  title: string;
  /** Null until somebody wrote it. */
  content: string | null;
  /** What the template says until then. Null for a language that it doesn't support. */
  defaultContent?: string | null;
}

/** A text that administrators write: a legal text, a mail. */
export interface ContentTemplate {
  _id: string;
  /** The name that clients ask for. */
  title: string;
  tags: string[];
  /** "ejs" is edited as source only; anything else is HTML. */
  mimeType: string;
  variables: string[];
  data: LanguageContent[];
}

export const LONGEST_LANGUAGE_TITLE = 48;

/**
 * The tags that put a template among the privacy information. The first one's name stands in the names of the others,
 * so that they are taken away with it.
 */
export const PRIVACY_TAGS = {
  included: 'privacy-information',
  narrowOnly: 'mobile-privacy-information',
  alwaysOpen: 'privacy-information-always-open-in-mobile-view',
  hololens: 'privacy-information-hololens',
} as const;

export type ContentAnswer<Data> = { success: true; data: Data } | { success: false; error?: unknown };

export interface PreviewRequest {
  content: string;
  /** The template's `mimeType`. */
  type: string;
  title: string;
}

declare module './contract.ts' {
  interface Rest {
    'GET /api/contentmanagement': { answer: ContentAnswer<Pick<ContentTemplate, '_id' | 'title'>[]> };
    'GET /api/contentmanagement/:id': { answer: ContentAnswer<ContentTemplate> };
    /** A language whose `content` is null gets its default text back. */
    'POST /api/contentmanagement': { body: ContentTemplate; answer: ContentAnswer<unknown> };
    /** What can't be shown is refused with the error `{ fileToComplex: true }`. */
    'POST /api/contentmanagement/preview': { body: PreviewRequest; answer: ContentAnswer<string> };
    'GET /api/contentmanagement/tag/:tag': { answer: ContentAnswer<ContentTemplate[]> };
    'GET /api/contentmanagement/title/:title': { answer: ContentAnswer<ContentTemplate> };
    /** The text as a page of its own. `language` is a wish: a server may go by the browser's. */
    'GET /api/contentmanagement/title/:title/html': { query?: { language?: string }; answer: Document };
    /** The address of the help's page. */
    'GET /api/helpsystem': { answer: string };
  }
}
