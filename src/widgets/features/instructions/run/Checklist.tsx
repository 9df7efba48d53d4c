import { useState } from 'react';

import { localeOf } from '../../../../shared/texts/texts.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { shorten } from '../shorten.ts';
import { ChangeNotice } from './ChangeNotice.tsx';
import type { RunningInstruction } from './runSlice.ts';
import { StepBadge } from './StepBadge.tsx';

/** Every step, and whether it was done. */
export function Checklist({ instruction, locale }: { instruction: RunningInstruction; locale: string }) {
  const t = useTexts();
  const { dateToString, getWritten } = useWidgets().translationService;
  const date = dateToString(instruction.date);
  const [isShown, setShown] = useState(true);
  const heading = t('instructions.run.checklist.title');
  return (
    <div className="run-checklist">
      <header>
        <h1>{heading}</h1>
        <IconButton
          icon="expand_less"
          label={heading}
          aria-expanded={isShown}
          onClick={() => setShown(!isShown)}
        />
      </header>
      {instruction.steps.some(({ done, isNew }) => !done && isNew) && <ChangeNotice view="checklist" />}
      <ol hidden={!isShown}>
        {instruction.steps.map(({ id, title, done = false }, index) => {
          const written = getWritten(title, locale);
          const name = written.text || `${t('instructions.editor.stepForm.text.title.default')} ${index + 1}`;
          return (
            // Glasses scroll by walking with their keys.
            <li key={id} tabIndex={-1} vuzix-focus="true">
              <StepBadge index={index} />
              <p>
                <span lang={written.text ? localeOf(written.locale) : undefined} dir="auto">
                  {shorten(name, 40)}
                </span>
                <small>{date}</small>
              </p>
              <Checkbox label={name} checked={done} disabled />
            </li>
          );
        })}
      </ol>
    </div>
  );
}
