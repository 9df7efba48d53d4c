import CodeMirror from 'codemirror';
import { useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import 'codemirror/keymap/sublime.js';

import 'codemirror/lib/codemirror.css';
import 'codemirror/mode/htmlembedded/htmlembedded.js';

import 'codemirror/theme/monokai.css';

import type { TextEditorProps } from './textEditor.ts';

export function SourceEditor(props: TextEditorProps & { mode: 'htmlembedded' | 'htmlmixed' }) {
  const { initialText, onChange, label, mode, ref } = props;
  const box = useRef<HTMLDivElement>(null);
  const editor = useRef<CodeMirror.Editor>(null);
  const tell = useEffectEvent(onChange);

  const open = useEffectEvent((place: HTMLElement) => {
    const lineEnd = initialText.includes('\r\n') ? '\r\n' : '\n';
    const source = CodeMirror(place, {
      value: initialText,
      mode,
      lineNumbers: true,
      lineWrapping: true,
      theme: 'monokai',
      keyMap: 'sublime',
      inputStyle: 'contenteditable',
      screenReaderLabel: label,
      // Otherwise the keys could never leave the editor.
      extraKeys: { Tab: false, 'Shift-Tab': false },
    });
    source.getInputField().setAttribute('role', 'textbox');
    source.getInputField().setAttribute('aria-multiline', 'true');
    source.on('changes', () => tell(source.getValue(lineEnd)));
    return source;
  });

  useEffect(() => {
    const place = box.current!;
    editor.current = open(place);
    return () => place.replaceChildren();
  }, []);

  useImperativeHandle(ref, () => ({
    insertData(text) {
      editor.current?.replaceRange(text, editor.current.getCursor());
      editor.current?.focus();
    },
  }));

  return <div ref={box} className="content-text-area" />;
}
