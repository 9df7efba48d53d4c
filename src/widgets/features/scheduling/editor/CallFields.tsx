import Slider from '@mui/material/Slider';
import { useId, useRef, useState, type FocusEvent } from 'react';

import { RichTextEditor } from '../../../../ui/editor/RichTextEditor.tsx';
import { AvatarDropzone } from '../../../../ui/files/AvatarDropzone.tsx';
import { DateField, type DateFieldProps } from '../../../../ui/inputs/dates/DateField.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { Toggle } from '../../../../ui/inputs/Toggle.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createEditor, OF_A_CALL } from './editor.ts';
import { endLimits, isEndValid, isStartValid } from './editorRules.ts';
import { editorSlice, type Editor } from './editorSlice.ts';

const { action } = editorSlice;

const PICTURE_TYPES = ['image/jpeg', 'image/jpg', 'image/png'];

const DAY_FIRST = 'DD/MM/YYYY, HH:mm';
/** Languages without an entry write it as all other date fields do. */
const FORMATS: Record<string, string> = {
  de: 'DD.MM.YYYY, HH:mm',
  en: 'MM/DD/YYYY, hh:mm a',
  es: DAY_FIRST,
  fr: DAY_FIRST,
  it: DAY_FIRST,
  ru: DAY_FIRST,
};

/** Typing in one field draws that one alone. */
const useField = <Field extends keyof Editor>(field: Field) =>
  useWidgetsState((state) => editorSlice.of(state)[field]);

/** What the call is about, when it is, and how people get in. */
export function CallFields() {
  const { widgetsStore, platformService } = useWidgets();
  const { dispatch } = widgetsStore;
  const editor = useService(createEditor);
  const t = useTexts();
  const { notify } = useKit();
  const thresholdLabel = useId();
  const threshold = useField('createThreshold');
  const label = (key: string) => t(`scheduling.editor.label.${key}`);

  return (
    <div className="call-editor-fields">
      <div className="call-editor-top">
        <AvatarDropzone
          rawFile
          enableImageViewer
          url={`${platformService.host.url}/api/files/`}
          wantedMimeTypes={PICTURE_TYPES}
          additionalMetadata={OF_A_CALL}
          avatar={useField('joinPreviewImage')}
          onAdd={editor.addJoinPreviewImage}
          onRemove={async () =>
            (await editor.removeJoinPreviewImage()) || notify(t('general.label.error'), 'error')
          }
          width={126}
          height={126}
          backgroundSize="cover"
          inputLabel="JPG / PNG"
        />
        <TextField field="title" changed="SCHEDULING/TITLE_CHANGED" />
        <TextField field="shortDescription" changed="SCHEDULING/SHORT_DESCRIPTION_CHANGED" />
      </div>
      <Description />
      <Dates />
      <TextField field="location" changed="SCHEDULING/LOCATION_CHANGED" />
      <div className="call-editor-threshold">
        <p id={thresholdLabel}>{`${label('sessionEntryStart')}: ${threshold} ${label('sessionEntryEnd')}`}</p>
        <Slider
          aria-labelledby={thresholdLabel}
          max={60}
          step={5}
          value={threshold}
          onChange={(_, minutes) => dispatch(action('SCHEDULING/CREATE_THRESHOLD_CHANGED', minutes))}
        />
      </div>
      <div className="call-editor-pair is-options">
        <Toggle
          label={label('waitingArea')}
          value={useField('waitingArea')}
          onChange={() => dispatch(action('SCHEDULING/WAITING_AREA_CHANGED'))}
        />
        <Toggle
          label={label('trainingCall')}
          value={useField('trainingCall')}
          onChange={() => dispatch(action('SCHEDULING/TRAINING_CHANGED'))}
        />
      </div>
    </div>
  );
}

interface TextFieldProps {
  field: 'title' | 'shortDescription' | 'location';
  changed: `SCHEDULING/${'TITLE' | 'SHORT_DESCRIPTION' | 'LOCATION'}_CHANGED`;
}

function TextField({ field, changed }: TextFieldProps) {
  const { dispatch } = useWidgets().widgetsStore;
  const t = useTexts();
  return (
    <StyledTextField
      fullWidth
      label={t(`scheduling.editor.label.${field}`)}
      value={useField(field)}
      onChange={({ target }) => dispatch(action(changed, target.value))}
    />
  );
}

function Description() {
  const { dispatch } = useWidgets().widgetsStore;
  const t = useTexts();
  return (
    <RichTextEditor
      placeholder={t('scheduling.editor.label.longDescription')}
      value={useField('longDescription').replaceAll('\uFFFD', '<br>')}
      onChange={(html) => dispatch(action('SCHEDULING/LONG_DESCRIPTION_CHANGED', html))}
    />
  );
}

function Dates() {
  const { dispatch, getState } = useWidgets().widgetsStore;
  const t = useTexts();
  const times = {
    nowDate: useField('nowDate'),
    startDate: useField('startDate'),
    endDate: useField('endDate'),
    config: useField('config'),
  };
  const hasStart = isStartValid(times);
  const hasEnd = isEndValid(times);
  const invalid = t('scheduling.editor.errors.invalidDate');
  const beforeCalendar = useRef(times);

  // Restores the end, which follows every day tried in the calendar, if the start is the old one.
  function keepEndOfSameStart() {
    const { startDate, endDate } = beforeCalendar.current;
    if (editorSlice.of(getState()).startDate.getTime() !== startDate.getTime()) return;
    dispatch(action('SCHEDULING/END_DATE_CHANGED', endDate));
  }

  return (
    <div className="call-editor-pair">
      <CallDate
        todayText={t('scheduling.editor.label.datePicker.today')}
        label={t('scheduling.editor.label.startDate')}
        value={times.startDate}
        min={times.nowDate}
        onChange={(date) => dispatch(action('SCHEDULING/START_DATE_CHANGED', date))}
        onOpen={() => (beforeCalendar.current = times)}
        onClose={keepEndOfSameStart}
        error={!hasStart}
        helperText={hasStart ? undefined : invalid}
      />
      <CallDate
        label={t('scheduling.editor.label.endDate')}
        value={times.endDate}
        {...endLimits(hasStart ? times.startDate : times.nowDate, times.config)}
        onChange={(date) => dispatch(action('SCHEDULING/END_DATE_CHANGED', date))}
        disabled={!hasStart}
        error={!hasEnd}
        helperText={
          hasStart ? (hasEnd ? undefined : invalid) : t('scheduling.editor.errors.validStartDateNeeded')
        }
      />
    </div>
  );
}

/** A date passes through impossible ones while it is typed: the corrected one shows only when the field is left. */
function CallDate({ value, onChange, onClose, ...field }: DateFieldProps) {
  const language = useWidgets().translationService.getLanguage();
  const [typed, setTyped] = useState<Date | null>();

  function leave({ currentTarget, target, relatedTarget }: FocusEvent) {
    // Its calendar lies elsewhere in the page.
    if (currentTarget.contains(target) && !currentTarget.contains(relatedTarget)) setTyped(undefined);
  }

  return (
    <div onBlur={leave}>
      <DateField
        {...field}
        withTime
        format={FORMATS[language]}
        value={typed === undefined ? value : typed}
        onChange={(date) => {
          setTyped(date);
          onChange(date);
        }}
        onClose={() => {
          setTyped(undefined);
          onClose?.();
        }}
      />
    </div>
  );
}
