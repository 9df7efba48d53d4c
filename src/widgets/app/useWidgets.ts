import { createContext, useContext } from 'react';
import { useSelector } from 'react-redux';

import { useValue } from '../../ui/hooks/useValue.ts';
import type { WidgetsState } from './store/store.ts';
import type { TextTable } from './translations.ts';
import type { Widgets } from './widgets.ts';

export const WidgetsContext = createContext<Widgets | null>(null);

/** A screen's way to the core. */
export function useWidgets(): Widgets {
  const widgets = useContext(WidgetsContext);
  if (!widgets) throw new Error('A screen of the widgets app stands outside its WidgetsContext.');
  return widgets;
}

/** A screen's way to a feature's service: `useService(createConference)`. */
export function useService<Service>(create: (widgets: Widgets) => Service): Service {
  return useWidgets().service(create);
}

/** The current language's texts: `t('join.title')`, `t(key, { '${0}': name })`. */
export function useTexts(): TextTable {
  return useValue(useWidgets().translationService.texts);
}

/** What a screen reads of the store; it draws again when that changes. */
export const useWidgetsState = useSelector.withTypes<WidgetsState>();

/** Whether the page is dark, by the person's choice or because the open route always is. */
export const DarkContext = createContext(false);
