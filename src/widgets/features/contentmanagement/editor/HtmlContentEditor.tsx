import { useImperativeHandle, useRef, useState } from 'react';

import { isOpenable } from '../../../../shared/links/links.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { edit, emptyPage } from './editablePage.ts';
import type { TextEditorProps } from './textEditor.ts';

type Tool = [icon: string, text: string, command: string, value?: string];

/** `text` follows "reusable.editor.". */
const TOOLS: Tool[] = [
  ['notes', 'header.none', 'formatBlock', 'p'],
  ['looks_one', 'header.level', 'formatBlock', 'h1'],
  ['looks_two', 'header.level', 'formatBlock', 'h2'],
  ['looks_3', 'header.level', 'formatBlock', 'h3'],
  ['format_bold', 'bold', 'bold'],
  ['format_italic', 'italic', 'italic'],
  ['format_underlined', 'underline', 'underline'],
  ['strikethrough_s', 'strike', 'strikeThrough'],
  ['format_list_bulleted', 'list.bullet', 'insertUnorderedList'],
  ['format_list_numbered', 'list.ordered', 'insertOrderedList'],
  ['format_align_left', 'align.left', 'justifyLeft'],
  ['format_align_center', 'align.center', 'justifyCenter'],
  ['format_align_right', 'align.right', 'justifyRight'],
  ['format_clear', 'clean', 'removeFormat'],
  ['link_off', 'link.remove', 'unlink'],
];

/** Edits HTML as it looks. The browser does it in a frame, so tables, classes and unknown tags stay. */
export function HtmlContentEditor({ initialText, onChange, label, ref }: TextEditorProps) {
  const t = useTexts();
  const { server } = useKit();
  const area = useRef<HTMLElement>(null);
  const [address, setAddress] = useState<string>();

  function open({ contentDocument }: HTMLIFrameElement) {
    if (!contentDocument) return;
    const page = edit(contentDocument, initialText);
    Object.assign(page.area, { role: 'textbox', ariaMultiLine: 'true', ariaLabel: label });
    page.area.addEventListener('input', () => onChange(page.read()));
    area.current = page.area;
  }

  function run(command: string, value?: string) {
    area.current?.focus();
    area.current?.ownerDocument.execCommand(command, false, value);
  }

  useImperativeHandle(ref, () => ({ insertData: (text) => run('insertText', text) }));

  function makeLink(given: string) {
    if (given) {
      run('createLink', isOpenable(given) ? given : `https://${given}`);
      // Otherwise the next key would write over the link.
      area.current?.ownerDocument.getSelection()?.collapseToEnd();
    }
    setAddress(undefined);
  }

  return (
    <div className="html-editor">
      <div className="html-editor-tools">
        {TOOLS.map(([icon, text, command, value]) => (
          <IconButton
            key={icon}
            icon={icon}
            label={t(`reusable.editor.${text}`, { '{0}': value?.slice(1) })}
            onClick={() => run(command, value)}
          />
        ))}
        <IconButton
          icon="link"
          label={t('reusable.editor.link')}
          aria-expanded={address !== undefined}
          onClick={() => setAddress(address === undefined ? '' : undefined)}
        />
      </div>
      {address !== undefined && (
        <form
          onSubmit={(event) => {
            event.preventDefault();
            makeLink(address.trim());
          }}
        >
          <StyledTextField
            autoFocus
            fullWidth
            label={t('reusable.editor.link')}
            value={address}
            onChange={({ target }) => setAddress(target.value)}
          />
          <IconButton type="submit" icon="check" label={t('general.button.apply')} />
        </form>
      )}
      {/* oxlint-disable-next-line react/iframe-missing-sandbox -- in some browsers it would silence our own listeners */}
      <iframe title={label} srcDoc={emptyPage(server)} onLoad={({ currentTarget }) => open(currentTarget)} />
    </div>
  );
}
