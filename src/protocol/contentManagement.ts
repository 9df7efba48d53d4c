/** A text that administrators write, in one language. */
export interface ContentEntry {
  language: string;
  /** HTML; empty until somebody wrote it. */
  content: string;
  /** What the template says until then. */
  defaultContent: string;
}

/** The answer of `GET /api/contentmanagement/title/:title`. */
export type ContentAnswer =
  | { success: true; data: { data: ContentEntry[] } }
  | { success: false; error: string };

declare module './contract.ts' {
  interface Rest {
    'GET /api/contentmanagement/title/:title': { answer: ContentAnswer };
    /** The text as a page of its own. `language` is a wish: a server may go by the browser's. */
    'GET /api/contentmanagement/title/:title/html': { query?: { language?: string }; answer: Document };
    /** The address of the help's page. */
    'GET /api/helpsystem': { answer: string };
  }
}
