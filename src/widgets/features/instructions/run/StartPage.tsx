import { useEffect, useState } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ReadableText } from '../../../../ui/stored/ReadableText.tsx';
import { usePhrases } from '../../../../ui/voice/useVoice.ts';
import { VoiceHint } from '../../../../ui/voice/VoiceCommandChips.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { RunPicture } from './RunPicture.tsx';
import type { RunningInstruction } from './runSlice.ts';
import { Written } from './Written.tsx';

interface StartPageProps {
  instruction: RunningInstruction;
  locale: string;
  voiceControlActive: boolean;
  onLocale(locale: string): void;
}

/** What the instruction is about, and the language to run it in. */
export function StartPage(props: StartPageProps) {
  const { instruction, locale, voiceControlActive } = props;
  const [picture] = instruction.avatar;
  return (
    <div className="run-start">
      <Written as="h1" texts={instruction.title} locale={locale} />
      {picture && (
        <div>
          <RunPicture
            key={picture.id}
            file={picture}
            maxHeight="40vh"
            voiceControlActive={voiceControlActive}
          />
        </div>
      )}
      <Written as={ReadableText} texts={instruction.description} locale={locale} />
      <LanguageSelector {...props} />
    </div>
  );
}

function LanguageSelector({ instruction, locale, voiceControlActive, onLocale }: StartPageProps) {
  const t = useTexts();
  const { isHmt1, updateKeyFocus } = useKit();
  const [isOpen, setOpen] = useState(false);
  useEffect(updateKeyFocus, [updateKeyFocus, isOpen]);

  const nameOf = (code: string) => t(`general.language.${code}`);
  const phrase = t(`instructions.run.start.button.${isOpen ? 'expandMore' : 'expandLess'}`);
  const toggle = () => setOpen(!isOpen);
  const choose = (code: string) => () => {
    onLocale(code);
    setOpen(false);
  };
  const offered = isOpen ? instruction.locales : [];
  usePhrases({
    [phrase]: toggle,
    ...Object.fromEntries(offered.map((code) => [nameOf(code), choose(code)])),
  });

  return (
    <div className="run-languages">
      <div className={`run-language ${isHmt1 ? '' : 'is-pressable'}`}>
        <Icon name="translate" />
        <span id="run-language-name">{nameOf(locale)}</span>
        {(voiceControlActive || isHmt1) && <VoiceHint phrase={phrase} />}
        <button
          type="button"
          className="icon-button"
          aria-label={phrase}
          aria-describedby="run-language-name"
          aria-expanded={isOpen}
          onClick={toggle}
          vuzix-focus="true"
        >
          <Icon name={isOpen ? 'expand_less' : 'expand_more'} />
        </button>
      </div>
      {isOpen && (
        <ul ref={showWhole}>
          {offered.map((code) => (
            <li key={code}>
              <button type="button" aria-pressed={code === locale} onClick={choose(code)} vuzix-focus="true">
                <Icon name="check" className="color-success" />
                {nameOf(code)}
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

/** Scrolls to the list of languages: it opens at the end of the page, often below what can be seen. */
function showWhole(list: HTMLElement | null) {
  list?.scrollIntoView({ block: 'nearest' });
}
