import type { LanguageMap } from '../../../../protocol/products.ts';
import { emptyLanguageMap } from '../records.ts';

/** An editor reads the chosen language's text directly, so every language has one. */
export const completed = (map: LanguageMap): LanguageMap => ({ ...emptyLanguageMap(), ...map });

export const hasText = (map: LanguageMap): boolean => Object.values(map).some(Boolean);

/** Older texts hold a line break as the replacement character. */
export const withLineBreaks = (html = ''): string => html.replaceAll('\uFFFD', '<br>');

export const locales = Object.keys(emptyLanguageMap());
