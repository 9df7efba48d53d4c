import type { ComponentProps, ReactNode } from 'react';

import type { MediaFile } from '../../../protocol/files.ts';
import { isDeletion, type Conflict } from '../../../shared/rules/conflicts.ts';
import { fileAddress } from '../../../ui/files/mediaFile.ts';
import { useKit } from '../../../ui/kit.ts';
import type { TextKey, TextTable } from '../../app/translations.ts';
import { useTexts } from '../../app/useWidgets.ts';
import { ConflictDialog } from './ConflictDialog.tsx';

/** What the dialog gets from the frame of an editor. */
export type Contested = Pick<ComponentProps<typeof ConflictDialog>, 'conflicts' | 'onChoose' | 'onClose'>;

interface Fields {
  /** The fields' names in the form. "steps.title" is the title of an entry in the list "steps". */
  names: Record<string, TextKey>;
  /** The title of an entry. */
  titleOf(id: string): string;
  /** How to draw values that are neither text nor check box. For a list it draws one entry. */
  drawings?: Record<string, (value: never) => ReactNode>;
}

const inLanguage = (key: TextKey | undefined, language: string | undefined, t: TextTable) =>
  (key ? t(key) : '') + (language ? ` (${t(`general.language.${language}`)})` : '');

/** Both versions of the fields that somebody else has changed too. */
export function FieldConflicts({ names, titleOf, drawings, ...contested }: Fields & Contested) {
  const t = useTexts();
  const { server } = useKit();
  const fieldOf = ([list, , field]: string[]) => (field ? `${list}.${field}` : (list ?? ''));

  function nameOf(conflict: Conflict) {
    const { path } = conflict;
    const [, second, third, language] = path;
    if (isDeletion(conflict)) return titleOf(second!);
    const key = names[fieldOf(path)];
    return third ? `${titleOf(second!)} – ${inLanguage(key, language, t)}` : inLanguage(key, second, t);
  }

  function draw(value: unknown, { path }: Conflict): ReactNode {
    if (typeof value === 'boolean')
      return t(`instructions.run.step.popup.exit.button.${value ? 'confirm' : 'cancel'}`);
    if (!value) return undefined;
    if (path[0] === 'avatar') {
      const [file] = [value].flat() as MediaFile[];
      return file && <img src={fileAddress(server, file.id)} alt="" />;
    }
    return drawings?.[fieldOf(path)]?.(value as never) ?? (typeof value === 'string' ? value : undefined);
  }

  return <ConflictDialog {...contested} nameOf={nameOf} draw={draw} />;
}
