import type { Ref } from 'react';

export interface TextInserter {
  /** At the cursor. */
  insertData(text: string): void;
}

/** Of both kinds of editor. Each is made anew for another text, and tells only of what the user has changed. */
export interface TextEditorProps {
  initialText: string;
  onChange(text: string): void;
  /** Read aloud. */
  label: string;
  ref: Ref<TextInserter>;
}
