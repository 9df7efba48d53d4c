import { AdapterDayjs } from '@mui/x-date-pickers/AdapterDayjs';
import { DatePicker } from '@mui/x-date-pickers/DatePicker';
import { DateTimePicker } from '@mui/x-date-pickers/DateTimePicker';
import { usePickerContext } from '@mui/x-date-pickers/hooks';
import { LocalizationProvider } from '@mui/x-date-pickers/LocalizationProvider';
import { PickersActionBar, type PickersActionBarProps } from '@mui/x-date-pickers/PickersActionBar';
import dayjs from 'dayjs';
import { use, useEffect, useEffectEvent, useMemo, useState, type FocusEvent } from 'react';

import { useKit } from '../../kit.ts';
import { takenByCall } from '../../takenByCall.ts';
import type { DateFieldProps } from './DateField.tsx';
import { pickerLanguage } from './pickerLanguage.ts';

import '../fieldLabel.css';
import './picker.css';

/** A calendar date that stays the same object while its time does. */
function useDayjs(date: Date | null | undefined) {
  const time = date?.getTime();
  return useMemo(() => (time === undefined ? undefined : dayjs(time)), [time]);
}

/** In a low window the calendar rather covers its field than hides its own buttons. */
const insideWindow = {
  name: 'preventOverflow',
  options: {
    altAxis: true,
    tether: false,
    // Read anew at each change of the window's size, which moves the strip of a call.
    padding: {
      top: 8,
      left: 8,
      get right() {
        return 8 + takenByCall().right;
      },
      get bottom() {
        return 8 + takenByCall().bottom;
      },
    },
  },
};

const today = ['today' as const];
const answers = ['cancel' as const, 'accept' as const];
const marked = { 'vuzix-focus': 'true' } as const;

/** Cancel returns to the date that the calendar opened with. By itself it would miss one that was set from outside. */
function Answers(props: PickersActionBarProps) {
  const { value, setValue } = usePickerContext();
  const remember = useEffectEvent(() => setValue(value, { shouldClose: false }));
  useEffect(() => remember(), []);
  // A phone that is turned has less room for the weeks and times.
  useEffect(() => {
    const showChoices = () =>
      document
        .querySelectorAll('.date-field-popup .Mui-selected')
        .forEach((choice) => choice.scrollIntoView({ block: 'nearest' }));
    window.addEventListener('resize', showChoices);
    return () => window.removeEventListener('resize', showChoices);
  }, []);
  return <PickersActionBar {...props} />;
}

export default function Picker(props: DateFieldProps) {
  const { t, language, dayFormat, isVuzix, isHmt1, updateKeyFocus } = useKit();
  const format = props.format ?? (dayFormat && props.withTime ? `${dayFormat} HH:mm` : dayFormat);
  const { locale, texts, formats } = use(pickerLanguage(language));
  const [isOpen, setOpen] = useState(props.startsOpen === true);
  useEffect(updateKeyFocus, [updateKeyFocus, isOpen]);
  const value = useDayjs(props.value) ?? null;
  const [isHalfTyped, setHalfTyped] = useState(false);
  const [timesEmptied, setTimesEmptied] = useState(0);
  if (isHalfTyped && (!value || value.isValid())) {
    // Whoever owns the date has set another one, or none: only a new field forgets what is half typed.
    setHalfTyped(false);
    if (!value) setTimesEmptied(timesEmptied + 1);
  }

  /** The kit's field calls itself empty as soon as one part is missing: that must not pass for no date. */
  const leave = ({ currentTarget }: FocusEvent) => {
    const isHalf = (!value || isHalfTyped) && /\p{Nd}/u.test(currentTarget.textContent);
    if (isHalf === isHalfTyped) return;
    setHalfTyped(isHalf);
    props.onChange(isHalf ? new Date(Number.NaN) : null);
  };

  const common = {
    className: 'date-field',
    label: props.label,
    value: isHalfTyped ? null : value,
    onChange(date: dayjs.Dayjs | null) {
      setHalfTyped(false);
      props.onChange(date && date.toDate());
    },
    onError: props.onError,
    open: isOpen,
    onOpen() {
      setOpen(true);
      props.onOpen?.();
    },
    onClose() {
      setOpen(false);
      props.onClose?.();
    },
    onMonthChange: updateKeyFocus,
    closeOnSelect: isVuzix || undefined,
    format,
    localeText: { cancelButtonLabel: t('general.button.cancel'), todayButtonLabel: props.todayText },
    disabled: props.disabled,
    // Where a calendar doesn't fit beside the field, it takes the whole screen. There the keys of glasses find no times.
    desktopModeMediaQuery:
      isVuzix || isHmt1
        ? '@media all'
        : '@media (pointer: fine) and (min-width: 600px) and (min-height: 560px)',
    slots: { actionBar: Answers },
    slotProps: {
      textField: {
        fullWidth: true,
        error: props.error,
        helperText: props.helperText,
        onClick: props.isPickedOnly ? () => setOpen(true) : undefined,
        onBlur: leave,
      },
      field: { readOnly: props.isPickedOnly },
      // On glasses the last choice closes the calendar, which saves them a long way to the button.
      actionBar: { actions: isVuzix ? [] : [...(props.todayText ? today : []), ...answers] },
      // Voice glasses open the calendar by the field's name, which stands there.
      openPickerButton: isHmt1 ? { ...marked, 'aria-label': props.label } : marked,
      switchViewButton: marked,
      previousIconButton: marked,
      nextIconButton: marked,
      day: marked,
      calendarHeader: { format: formats.month },
      toolbar: { toolbarFormat: formats.day },
      // The entries keep their visible text as their name: people who speak to the device say what they read.
      digitalClockSectionItem: { ...marked, 'aria-label': undefined },
      // In front of the dialogs, which lie higher than the control kit expects.
      popper: {
        className: 'date-field-popup',
        modifiers: [insideWindow],
      },
      dialog: { className: 'date-field-popup' },
      // A dialog that opens above it may have the focus.
      desktopTrapFocus: { disableEnforceFocus: true },
    },
  };
  const min = useDayjs(props.min);
  const max = useDayjs(props.max);
  return (
    <LocalizationProvider
      key={timesEmptied}
      dateAdapter={AdapterDayjs}
      adapterLocale={locale}
      localeText={texts}
    >
      {props.withTime ? (
        <DateTimePicker
          {...common}
          ampm={language === 'en' && !format?.includes('H')}
          minDateTime={min}
          maxDateTime={max}
          minutesStep={props.minutesStep}
          // The one only checks what was chosen; the other fills the column to choose from.
          timeSteps={props.minutesStep ? { minutes: props.minutesStep } : undefined}
        />
      ) : (
        <DatePicker {...common} minDate={min} maxDate={max} />
      )}
    </LocalizationProvider>
  );
}
