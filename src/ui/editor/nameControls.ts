const names = (element: Element) => /ql-(\w+)/.exec(element.className)?.[1] ?? '';

/** Quill leaves its lists of choices and the writing area without a name, and the glasses' keys pass them by. */
export function nameControls(box: Element, label: string): void {
  const area = box.querySelector('.ql-editor')!;
  area.setAttribute('role', 'textbox');
  area.setAttribute('aria-multiline', 'true');
  area.setAttribute('aria-label', label);
  area.setAttribute('vuzix-focus', 'true');
  for (const picker of box.querySelectorAll('.ql-picker')) {
    picker.querySelector('.ql-picker-label')!.setAttribute('aria-label', names(picker));
    for (const choice of picker.querySelectorAll('.ql-picker-item')) {
      choice.setAttribute('aria-label', choice.getAttribute('data-value') ?? '–');
    }
  }
  for (const control of box.querySelectorAll('.ql-toolbar button, .ql-picker-label, .ql-picker-item')) {
    control.setAttribute('vuzix-focus', 'true');
  }
}
