import { useState } from 'react';
import { shallowEqual } from 'react-redux';

import type { MediaFile } from '../../../protocol/files.ts';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import type { WidgetsState } from '../../app/store/store.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../app/useWidgets.ts';
import { DeletionQuestion } from './DeletionQuestion.tsx';
import { isWrittenIn, type LocalizationChange, type LocalizedRecord, type Locales } from './localization.ts';
import { LocalizationBar } from './LocalizationBar.tsx';
import { TitleImage } from './TitleImage.tsx';

interface Head extends Locales, LocalizedRecord {
  avatar: MediaFile[];
}

interface RecordHeadProps {
  /** Finds the record in the store, and the language whose texts the inputs show. */
  select(state: WidgetsState): { record: Head; currentLocale: string };
  labels: { avatar: string; title: string; description: string };
  /** Says whose file the title image is. */
  additionalMetadata: object;
  actions: {
    changeLocalization(change: LocalizationChange): void;
    changeAvatar(file: MediaFile): Promise<boolean>;
    changeTitle(text: string): void;
    changeDescription(text: string): void;
  };
}

/** What the forms of an instruction and of a course begin with. A key press draws one field. */
export function RecordHead({ select, labels, additionalMetadata, actions }: RecordHeadProps) {
  const languages = useWidgetsState((state) => {
    const { currentLocale, record } = select(state);
    return { currentLocale, locales: record.locales, localesInEdit: record.localesInEdit };
  }, shallowEqual);
  const { getState } = useWidgets().widgetsStore;
  const t = useTexts();
  const [asked, setAsked] = useState<LocalizationChange & { code: string }>();

  function changeLocalization({ code, ...change }: LocalizationChange) {
    const isLoss = change.method === 'delete' && code && isWrittenIn(code, select(getState()).record);
    if (isLoss) setAsked({ code, ...change });
    else actions.changeLocalization({ code, ...change });
  }

  return (
    <>
      {asked && (
        <DeletionQuestion
          name={t(`general.language.${asked.code}`)}
          text={t('general.delete.language')}
          onAgree={() => {
            actions.changeLocalization(asked);
            setAsked(undefined);
          }}
          onClose={() => setAsked(undefined)}
        />
      )}
      <LocalizationBar {...languages} onChange={changeLocalization} />
      <TitleImage
        avatar={useWidgetsState((state) => select(state).record.avatar[0])}
        label={labels.avatar}
        additionalMetadata={additionalMetadata}
        onChange={actions.changeAvatar}
      />
      <HeadText select={select} name="title" label={labels.title} onChange={actions.changeTitle} />
      <HeadText
        select={select}
        name="description"
        label={labels.description}
        rows={3}
        onChange={actions.changeDescription}
      />
    </>
  );
}

interface HeadTextProps extends Pick<RecordHeadProps, 'select'> {
  name: 'title' | 'description';
  label: string;
  rows?: number;
  onChange(text: string): void;
}

function HeadText({ select, name, label, rows, onChange }: HeadTextProps) {
  const text = useWidgetsState((state) => {
    const { currentLocale, record } = select(state);
    return record[name][currentLocale] ?? '';
  });
  return (
    <StyledTextField
      label={label}
      multiline={rows !== undefined}
      rows={rows}
      value={text}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
