import type { Ref } from 'react';

export interface TextInserter {
  /** Inserts a text at the cursor. */
  insertData(text: string): void;
}

/** Both kinds of editor have these. An editor is made anew for another text, and tells only what the user has changed. */
export interface TextEditorProps {
  initialText: string;
  onChange(text: string): void;
  /** Read aloud. */
  label: string;
  ref: Ref<TextInserter>;
}
