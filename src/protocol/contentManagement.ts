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
