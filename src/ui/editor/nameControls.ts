import type { KeyEnd, Kit } from '../kit.ts';

type Name = KeyEnd<'reusable.editor.'>;

/** The names by a control's format, with its value where a format has several controls or choices. */
const NAMES: Record<string, Name> = {
  align: 'align',
  'align:': 'align.left',
  'align:center': 'align.center',
  'align:justify': 'align.justify',
  'align:right': 'align.right',
  background: 'background',
  'background:': 'color.none',
  blockquote: 'blockquote',
  bold: 'bold',
  clean: 'clean',
  'code-block': 'code-block',
  color: 'color',
  'color:': 'color.none',
  header: 'header',
  'header:': 'header.none',
  image: 'image',
  'indent:+1': 'indent.more',
  'indent:-1': 'indent.less',
  italic: 'italic',
  'list:bullet': 'list.bullet',
  'list:ordered': 'list.ordered',
  'script:sub': 'script.sub',
  'script:super': 'script.super',
  strike: 'strike',
  underline: 'underline',
};

export const formatOf = (control: Element): string => /ql-([\w-]+)/.exec(control.className)?.[1] ?? '';

/** Quill names its controls in English or not at all, and the glasses' keys pass them by. */
export function nameControls(box: Element, label: string, t: Kit['t']): void {
  const name = (control: Element, words: string) => {
    control.setAttribute('aria-label', words);
    control.setAttribute('vuzix-focus', 'true');
  };
  const wordsFor = (id: string) => NAMES[id] && t(`reusable.editor.${NAMES[id]}`);

  const area = box.querySelector('.ql-editor')!;
  area.setAttribute('role', 'textbox');
  area.setAttribute('aria-multiline', 'true');
  area.setAttribute('aria-description', t('reusable.editor.leave'));
  name(area, label);

  for (const button of box.querySelectorAll<HTMLButtonElement>('.ql-toolbar button')) {
    const format = formatOf(button);
    name(button, wordsFor(button.value ? `${format}:${button.value}` : format) ?? format);
  }
  for (const picker of box.querySelectorAll('.ql-picker')) {
    const format = formatOf(picker);
    name(picker.querySelector('.ql-picker-label')!, wordsFor(format) ?? format);
    for (const choice of picker.querySelectorAll('.ql-picker-item')) {
      const value = choice.getAttribute('data-value') ?? '';
      const plain = format === 'header' ? t('reusable.editor.header.level', { '{0}': value }) : value;
      name(choice, wordsFor(`${format}:${value}`) ?? plain);
    }
  }
}
