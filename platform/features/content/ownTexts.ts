import type { ContentTemplate, LanguageContent } from '../../../src/protocol/contentManagement.ts';
import type { TemplateTitle } from './defaults.ts';

/** What a company states itself: a sample in one language would contradict its own text in another. */
const LEGAL: string[] = ['cookie', 'legal_notice', 'privacy', 'terms_of_use'] satisfies TemplateTitle[];

/** What the company has written of a legal text. A sample that was saved as it is remains one. */
const ownTexts = ({ title, data }: ContentTemplate): LanguageContent[] =>
  LEGAL.includes(title)
    ? data.filter(({ content, defaultContent }) => content && content !== defaultContent)
    : [];

/** The languages that a text can be read in. */
export function writtenIn(template: ContentTemplate): LanguageContent[] {
  const own = ownTexts(template);
  const texts = own.length > 0 ? own : template.data;
  return texts.filter(({ content, defaultContent }) => content || defaultContent);
}

/** The template as readers get it: a company's own text stands for the languages that it lacks, too. */
export function forReaders(template: ContentTemplate): ContentTemplate {
  const own = ownTexts(template);
  const shown = own.find(({ language }) => language === 'en') ?? own[0];
  if (!shown) return template;
  const data = template.data.map((entry) =>
    own.includes(entry) ? entry : { ...entry, content: null, defaultContent: shown.content },
  );
  return { ...template, data };
}
