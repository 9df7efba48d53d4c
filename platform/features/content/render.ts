import { pickText } from '../../../src/shared/texts/templates.ts';
import type { Records } from '../../core/records.ts';
import { defaultTemplate, type TemplateTitle } from './defaults.ts';
import { openTemplates } from './table.ts';

const VARIABLE = /###(\w{1,64})###|<%=\s{0,8}(\w{1,64})\s{0,8}%>/g;

const asText = (value: string) => value.replaceAll(/[&<>"']/g, (sign) => `&#${sign.codePointAt(0)};`);

/** The text with its variables filled in; an unknown one shows its name. Nothing for a text with code: none is ever run. */
export function render(text: string, values: Record<string, string>): string | undefined {
  if (text.replaceAll(VARIABLE, '_').includes('<%')) return undefined;
  return text.replaceAll(VARIABLE, (_, inHtml?: string, inCode?: string) => {
    const name = inHtml ?? inCode ?? '';
    return asText(Object.hasOwn(values, name) ? values[name]! : `[${name}]`);
  });
}

/** The body of a mail, in English. Where the administrator's text can't be filled in, the default goes out. */
export function writeMail(records: Records, title: TemplateTitle, values: Record<string, string>) {
  const templates = [...openTemplates(records).where('title', title), defaultTemplate(title)];
  const text = templates.map(({ data }) => render(pickText(data, 'en'), values)).find(Boolean);
  return { text: text ?? '', isHtml: true };
}
