import { useId, useState } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../app/useWidgets.ts';
import { useFormLanguage } from './formPlace.ts';
import { unusedCodes, type Locales, type LocalizationChange } from './localization.ts';

import './localizationBar.css';

interface LocalizationBarProps extends Locales {
  currentLocale: string;
  onChange(change: LocalizationChange): void;
}

const BUTTONS = {
  unpublish: { icon: 'remove', text: 'instructions.editor.controlBar.unpublish' },
  delete: { icon: 'delete', text: 'general.button.delete' },
  publish: { icon: 'check_circle', text: 'instructions.editor.controlBar.publish' },
  add: { icon: 'add', text: 'instructions.editor.controlBar.unlocalized' },
} as const;

/** Chooses the language that an editor's inputs show, and which languages a record has. */
export function LocalizationBar({ currentLocale, onChange, ...record }: LocalizationBarProps) {
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);
  const id = useId();
  const codes = [...record.locales, ...record.localesInEdit];
  useFormLanguage(currentLocale, codes, (code) => onChange({ selectedLocale: code }));
  const nameOf = (code: string) => t(`general.language.${code}`) || code;
  const groups = [
    { name: 'localized', codes: record.locales, methods: ['unpublish'] },
    { name: 'inEdit', codes: record.localesInEdit, methods: ['delete', 'publish'] },
    { name: 'unlocalized', codes: unusedCodes(record), methods: ['add'] },
  ] as const;

  return (
    <div className="localization-bar">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={() => setOpen(!isOpen)}
        vuzix-focus="true"
      >
        <Icon name="language" label={t('instructions.editor.controlBar.language')} />
        <span className="localization-bar-name">{nameOf(currentLocale)}</span>
        <Icon name={isOpen ? 'expand_less' : 'expand_more'} />
      </button>
      <div id={id} className="localization-bar-groups" hidden={!isOpen}>
        {groups
          .filter(({ codes }) => isOpen && codes.length > 0)
          .map(({ name, codes, methods }) => (
            <div key={name}>
              <p id={id + name}>{t(`instructions.editor.controlBar.${name}`)}</p>
              <ul aria-labelledby={id + name}>
                {codes.map((code) => (
                  <li key={code}>
                    {name === 'unlocalized' ? (
                      <span className="localization-bar-name">{nameOf(code)}</span>
                    ) : (
                      <button
                        type="button"
                        className="localization-bar-name"
                        aria-pressed={code === currentLocale}
                        onClick={() => onChange({ selectedLocale: code })}
                        vuzix-focus="true"
                      >
                        {code === currentLocale && <Icon name="check" />}
                        {nameOf(code)}
                      </button>
                    )}
                    {methods.map((method) => (
                      <IconButton
                        key={method}
                        icon={BUTTONS[method].icon}
                        label={`${t(BUTTONS[method].text)}: ${nameOf(code)}`}
                        disabled={method === 'unpublish' && codes.length === 1}
                        onClick={() => onChange({ code, method })}
                      />
                    ))}
                  </li>
                ))}
              </ul>
            </div>
          ))}
      </div>
    </div>
  );
}
