/*
 * Wraps a Quill editor in a React component that takes and gives stored HTML. A new `value` is
 * turned into Quill's content and loaded silently; a change in the editor goes back as HTML
 * through `onChange`. The ref `written` holds the HTML last loaded or told, so that a value which
 * merely comes back doesn't reset the text. The effects rely on their order: the first creates the
 * editor that the other two use.
 */
import Quill from 'quill';
import { useEffect, useEffectEvent, useRef } from 'react';

import 'quill/dist/quill.core.css';

import { useKit } from '../kit.ts';
import { setGround } from '../stored/lightGround.ts';
import { formatKeptWords } from './formatKeptWords.ts';
import { formats, lineHandlers, removeLooks } from './formats.ts';
import { fromStoredHtml, matchers } from './fromStoredHtml.ts';
import { keepEscapeOfLists, leaveByKeys } from './leaveByKeys.ts';
import { nameLinkTooltip, operateLinkTooltip } from './linkTooltip.ts';
import { moveAroundKept } from './moveAroundKept.ts';
import { nameControls } from './nameControls.ts';
import { insertPictures, takePastedPictures } from './pictures.ts';
import { richTextEditorConfig, type RichTextModules } from './richTextEditorConfig.ts';
import { toStoredHtml } from './toStoredHtml.ts';

import '../stored/storedHtml.css';
import './richTextEditor.css';

interface RichTextEditorProps {
  /** HTML as the editor gave it to `onChange`. */
  value: string;
  /**
   * Called with the whole text after a change in the editor, but not when a `value` is loaded,
   * since that happens silently.
   */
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
  const { t, notify, openLink, isHmt1 } = useKit();
  const frame = useRef<HTMLDivElement>(null);
  const editor = useRef<Quill>(null);
  const written = useRef<string>(null);

  // As effect events these see the latest props and kit, while the editor that calls them is built
  // once and not anew when they change.
  const refuse = useEffectEvent(() => notify(t('reusable.dropzone.error.fileTypeNotAccepted'), 'error'));
  const tellOfMissing = useEffectEvent(() => notify(t('reusable.editor.pictureMissing'), 'error'));
  const follow = useEffectEvent(openLink);
  // The HTML is noted before `onChange` runs, so the value that the parent then passes down is
  // known already. A parent that passes back something different has it loaded afresh, and the
  // undo history goes.
  const tell = useEffectEvent((area: Element) => {
    written.current = toStoredHtml(area);
    onChange(written.current);
  });

  const open = useEffectEvent((box: HTMLElement, signal: AbortSignal) => {
    const { toolbar, imageCompress } = modules;
    const quill: Quill = new Quill(box.appendChild(document.createElement('div')), {
      theme: 'snow',
      formats,
      placeholder,
      bounds: box,
      modules: {
        toolbar: { container: toolbar, handlers: { ...lineHandlers, clean: () => removeLooks(quill) } },
        clipboard: { matchers },
        uploader: {
          mimetypes: ['image/png', 'image/jpeg', 'image/webp', 'image/gif', 'image/bmp'],
          handler: insertPictures(imageCompress, refuse),
        },
      },
    });
    // Capturing on the box comes before Quill's own paste listener, which sits further inside.
    box.addEventListener('paste', takePastedPictures(quill, imageCompress, refuse, tellOfMissing), {
      capture: true,
      signal,
    });
    leaveByKeys(quill.root);
    keepEscapeOfLists(box);
    moveAroundKept(quill);
    formatKeptWords(quill, box, signal);
    operateLinkTooltip(quill, follow);
    quill.on('text-change', () => {
      setGround(quill.root);
      tell(quill.root);
    });
    return quill;
  });

  // Runs once per mount, so later `modules` are ignored. Clearing `written` matters when effects
  // run again on the same component, as in React's strict mode: the refs survive, and the new
  // editor would stay empty if the value still counted as written.
  useEffect(() => {
    const box = frame.current!;
    const life = new AbortController();
    editor.current = open(box, life.signal);
    written.current = null;
    return () => {
      life.abort();
      box.replaceChildren();
    };
  }, []);

  useEffect(() => {
    editor.current!.root.dataset.placeholder = placeholder;
    nameControls(frame.current!, placeholder, t);
    nameLinkTooltip(frame.current!, t);
  }, [placeholder, t]);

  // Undo must not lead back into the text that was replaced, hence the cleared history. The
  // selection is restored only if the editor had the focus, because setting it would draw the
  // focus there.
  useEffect(() => {
    const quill = editor.current!;
    if (value === written.current) return;
    written.current = value;
    const selection = quill.hasFocus() ? quill.getSelection() : null;
    quill.setContents(fromStoredHtml(value, quill), 'silent');
    setGround(quill.root);
    quill.history.clear();
    if (selection) quill.setSelection(selection, 'silent');
  }, [value]);

  return <div ref={frame} className={`rich-text-editor ${isHmt1 ? 'has-words' : ''}`} />;
}
