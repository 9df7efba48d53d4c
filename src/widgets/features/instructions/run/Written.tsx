import type { HTMLAttributes } from 'react';

import type { LocalizedText } from '../../../../protocol/instructions.ts';
import { localeOf } from '../../../../shared/texts/texts.ts';
import type { ReadableText } from '../../../../ui/stored/ReadableText.tsx';
import { useWidgets } from '../../../app/useWidgets.ts';

interface WrittenProps extends HTMLAttributes<HTMLElement> {
  texts: LocalizedText;
  /** The language that is wanted. */
  locale: string;
  as?: 'h1' | 'p' | 'span' | typeof ReadableText;
  /** Stands there when no language has a text. */
  instead?: string;
}

/** The best of a record's texts, marked with the language that it is in. */
export function Written({ texts, locale, as: Tag = 'span', instead, ...others }: WrittenProps) {
  const { text, locale: own } = useWidgets().translationService.getWritten(texts, locale);
  if (!text) return instead;
  return (
    <Tag lang={localeOf(own)} dir="auto" {...others}>
      {text}
    </Tag>
  );
}
