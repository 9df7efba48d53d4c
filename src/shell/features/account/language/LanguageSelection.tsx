import { useState } from 'react';

import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { Flag } from '../../../../ui/icons/Flag.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { findLanguages } from './languages.ts';

import './languageSelection.css';

/** The language of this page. People with an account begin with that of their profile. */
export default function LanguageSelection({ close }: DialogProps) {
  const { app, platform } = useShell();
  const t = useTexts();
  const [query, setQuery] = useState('');
  const [current] = useState(app.getLanguage);

  const setLanguage = (language: { code: string }) => {
    app.setLanguage(language);
    close();
  };
  return (
    <DialogFrame title={t('feature.title.language_selection')} className="language-selection" onClose={close}>
      {!platform.vuzix && (
        <SearchBar value={query} onChange={setQuery} placeholder={t('directive.searchbar.placeholder')} />
      )}
      <div className="languages">
        {findLanguages(query).map((language, position) => (
          <button
            key={language.code}
            id={`languageButton${position}`}
            type="button"
            className="button"
            aria-label={language.name}
            aria-pressed={language.code === current}
            onClick={() => setLanguage(language)}
            vuzix-focus="true"
          >
            <Flag code={language.code} />
            {language.name}
          </button>
        ))}
      </div>
    </DialogFrame>
  );
}
