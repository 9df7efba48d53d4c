import { lazyPart } from '../../lazyPart.tsx';
import { LatePart } from '../../notices/LateContent.tsx';
import { StyledTextField } from '../StyledTextField.tsx';

export interface DateFieldProps {
  label: string;
  value: Date | null;
  /** Null when the field was emptied; an invalid date while what is typed isn't one yet. */
  onChange(date: Date | null): void;
  /** Asks for the time of day, too. */
  withTime?: boolean;
  min?: Date;
  max?: Date;
  minutesStep?: number;
  /** A format in place of the app's or the language's own, such as "DD.MM.YYYY, HH:mm". */
  format?: string;
  /** The name of a button that chooses today; without one there is none. */
  todayText?: string;
  disabled?: boolean;
  /** The calendar alone changes the date: a press anywhere on the field opens it. */
  isPickedOnly?: boolean;
  /** Shows the calendar at once. */
  startsOpen?: boolean;
  onOpen?(): void;
  /** The calendar was closed, with or without a choice. */
  onClose?(): void;
  error?: boolean;
  helperText?: string;
  /** The control kit's name of what is wrong with the value, such as "minDate"; null when nothing is. */
  onError?(problem: string | null): void;
}

const Picker = lazyPart(() => import('./Picker.tsx'));

/** A day, or a day and its time, to type or to pick from a calendar. The calendar is loaded with the first field. */
export function DateField(props: DateFieldProps) {
  const { label, error, helperText } = props;
  const standIn = <StyledTextField fullWidth disabled {...{ label, error, helperText }} />;
  return (
    <LatePart standIn={standIn}>
      <Picker {...props} />
    </LatePart>
  );
}
