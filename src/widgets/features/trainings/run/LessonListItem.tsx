import { useId, useState } from 'react';

import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { SelectList } from '../../../../ui/inputs/SelectList.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import type { RunningInstruction } from '../../instructions/run/runSlice.ts';
import { Written } from '../../instructions/run/Written.tsx';

interface LessonListItemProps {
  instruction: RunningInstruction;
  position: number;
  /** The language in which it was begun. */
  lastLocale?: string;
  /** A finished lesson can be looked at again. */
  state: 'finished' | 'current' | 'waiting';
  onStart(locale: string): void;
  onLook(locale: string): Promise<void>;
}

/** One lesson, in a language of its own. */
export function LessonListItem(props: LessonListItemProps) {
  const { instruction, position, lastLocale = '', state, onStart, onLook } = props;
  const t = useTexts();
  const { isHmt1 } = useKit();
  const { getInstructionLocale } = useWidgets().translationService;
  const [locale, setLocale] = useState(
    instruction.locales.includes(lastLocale) ? lastLocale : (getInstructionLocale(instruction) ?? 'en'),
  );
  const [isBusy, setBusy] = useState(false);
  const titleId = useId();

  async function look() {
    if (isBusy) return;
    setBusy(true);
    await onLook(locale);
    setBusy(false);
  }

  const languages = instruction.locales.map((id) => ({ id, text: t(`general.language.${id}`) }));
  const isFinished = state === 'finished';
  const text = t(`training.view.card.button.${isFinished ? 'content' : 'start'}`);
  return (
    <li className={`training-lesson is-${state}`} aria-current={state === 'current' ? 'step' : undefined}>
      <Written id={titleId} texts={instruction.title} locale={locale} />
      <SelectList
        dense
        icon="translate"
        items={languages}
        selectedItem={{ id: locale, text: t(`general.language.${locale}`) }}
        onSelect={({ id }) => setLocale(id)}
      />
      <IconButton
        icon={isBusy ? 'hourglass_empty' : isFinished ? 'visibility' : 'play_arrow'}
        // Glasses that are told what to press tell the lessons apart by their numbers.
        label={isHmt1 ? `${text} ${position}` : text}
        aria-describedby={titleId}
        disabled={state === 'waiting'}
        aria-busy={isBusy || undefined}
        onClick={isFinished ? look : () => onStart(locale)}
      />
    </li>
  );
}
