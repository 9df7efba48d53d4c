import Quill, { type Delta } from 'quill';
import { useEffect, useEffectEvent, useRef } from 'react';

import 'quill/dist/quill.core.css';

import { useKit } from '../kit.ts';
import { nameControls } from './nameControls.ts';
import { insertPictures, takePastedPictures } from './pictures.ts';
import { richTextEditorConfig, type RichTextModules } from './richTextEditorConfig.ts';
import { toStoredHtml } from './toStoredHtml.ts';

import './richTextEditor.css';

/** All that stored texts may hold. */
const formats = [
  ...['header', 'align', 'direction', 'blockquote', 'code-block', 'indent', 'list', 'table'],
  ...['bold', 'italic', 'underline', 'strike', 'script', 'code', 'color', 'background', 'font', 'size'],
  ...['link', 'image'],
];

/** Quill takes heading cells for loose words and would write them into one. */
const endCell = (_cell: Node, content: Delta) => content.insert('\n');

interface RichTextEditorProps {
  /** HTML as the editor gave it to `onChange`. */
  value: string;
  onChange(html: string): void;
  /** Shown while the text is empty, and read aloud as the editor's name. */
  placeholder?: string;
  /** Taken when the editor appears. */
  modules?: RichTextModules;
}

/** Writes formatted descriptions. Heavy: only screens that edit load it. */
export function RichTextEditor({
  value,
  onChange,
  placeholder = '',
  modules = richTextEditorConfig,
}: RichTextEditorProps) {
  const { t, notify, isHmt1 } = useKit();
  const frame = useRef<HTMLDivElement>(null);
  const editor = useRef<Quill>(null);
  const written = useRef<string>(null);

  const refuse = useEffectEvent(() => notify(t('reusable.dropzone.error.fileTypeNotAccepted'), 'error'));
  const tell = useEffectEvent((area: Element) => {
    written.current = toStoredHtml(area);
    onChange(written.current);
  });

  const open = useEffectEvent((box: HTMLElement) => {
    const { toolbar, imageCompress } = modules;
    const quill = new Quill(box.appendChild(document.createElement('div')), {
      theme: 'snow',
      formats,
      placeholder,
      modules: {
        toolbar,
        table: true,
        clipboard: { matchers: [['th', endCell]] },
        uploader: {
          mimetypes: ['image/png', 'image/jpeg', 'image/webp', 'image/gif', 'image/bmp'],
          handler: insertPictures(imageCompress, refuse),
        },
      },
    });
    box.addEventListener('paste', takePastedPictures(quill, imageCompress, refuse), { capture: true });
    quill.on('text-change', () => tell(quill.root));
    return quill;
  });

  useEffect(() => {
    const box = frame.current!;
    editor.current = open(box);
    written.current = null;
    return () => box.replaceChildren();
  }, []);

  useEffect(() => nameControls(frame.current!, placeholder, t), [placeholder, t]);

  useEffect(() => {
    const quill = editor.current!;
    if (value === written.current) return;
    written.current = value;
    const selection = quill.hasFocus() ? quill.getSelection() : null;
    quill.setContents(quill.clipboard.convert({ html: value }), 'silent');
    quill.history.clear();
    if (selection) quill.setSelection(selection, 'silent');
  }, [value]);

  return <div ref={frame} className={`rich-text-editor ${isHmt1 ? 'has-words' : ''}`} />;
}
