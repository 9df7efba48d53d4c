import { useEffect, useState } from 'react';

import type { AvailabilityRecord } from '../../../protocol/availability.ts';
import type { UserRecord } from '../../../protocol/user.ts';
import { writeMoment, writePointedDate } from '../../../shared/dates.ts';
import { isForwardingCalls } from '../../../shared/rules/availability.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { DateField } from '../../../ui/inputs/dates/DateField.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { findMe, useDraft } from '../../components/records/useDraft.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { isAgreed } from '../../core/overlays/question.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import AvailabilityIndicator from './AvailabilityIndicator.tsx';
import { absenceOf, awayOptions, choiceOf, type AwayChoice, type AwayOption } from './rules.ts';
import { useSave } from './useSave.ts';

import './availabilityPopup.css';

type Choice = Pick<AwayChoice, 'option' | 'until'>;

/** Only a date of one's own is chosen; all others come from the clock when it is saved. */
function draftOf({ availability: stored }: Partial<UserRecord>) {
  const { option, until } = choiceOf(stored);
  const choice: Choice = { option, until: option === 'ownDate' ? until : null };
  return { choice, stored };
}

/** The quick way to be away for a while. */
export default function AvailabilityPopup({ close, cancel }: DialogProps) {
  const shell = useShell();
  const { auth, broadcasts, dialogs, feature, texts } = shell;
  const t = useTexts();
  const [openedAt] = useState(() => new Date());
  const form = useDraft(draftOf(auth.getCurrentUser()), {
    find: findMe(shell, draftOf),
    isSure: true,
    isOwn: true,
  });
  const { draft, setDraft, hold, isSaving } = form;
  const { choice, stored } = draft;
  /** The choice that comes back when nobody picks a date. */
  const [former, setFormer] = useState<Choice | null>(null);
  const save = useSave(form, close);

  useEffect(() => broadcasts.on('availabilty:directive:close', cancel), [broadcasts, cancel]);

  const setChoice = (choice: Choice) => setDraft((before) => ({ ...before, choice }));
  const choose = (option: Choice['option']) => {
    setFormer(choice);
    setChoice({ option, until: null });
  };
  const giveUpDate = () => {
    if (former) setDraft((now) => (now.choice.until ? now : { ...now, choice: former }));
  };

  /** There is room for one absence only. Asks before one that is planned for later goes. */
  const mayReplace = async ({ absence }: Partial<AvailabilityRecord> = {}) => {
    const [start, end] = [absence?.from, absence?.until].map((date) => date && new Date(date));
    if (!start || start <= new Date()) return true;
    const dates = [start, end].flatMap((date) => (date ? writeMoment(date, texts.language.get()) : []));
    return isAgreed(dialogs, {
      title: t('general.label.areYouSure'),
      text: `${t('views.profile.availability.absence')}: ${dates.join(' – ')}`,
      ok: t('general.button.delete'),
      cancel: t('general.button.cancel'),
      isDeletion: true,
    });
  };

  const saveChoice = () =>
    save(
      ({ choice, stored }) => ({ absence: absenceOf(choice, stored) }),
      ({ choice, stored }) => !choice.option || mayReplace(stored),
    );
  const reset = () =>
    save(
      () => ({ absence: null }),
      ({ stored }) => mayReplace(stored),
    );

  const { option, until } = choice;
  const running = choiceOf(stored);
  const from = until && until.getTime() === running.until?.getTime() ? running.from : null;
  const isOwnDate = option === 'ownDate';
  const isOver = until !== null && until <= openedAt;
  const isWaiting = isOwnDate && !(until && until > openedAt);
  const settings = t('views.profile.availability.settings');
  return (
    <DialogFrame
      title={t('views.profile.availability.absence')}
      onClose={() => cancel()}
      tools={
        <button
          type="button"
          className="bar-button availability-button"
          title={t('views.profile.availability.availabilitySettings')}
          aria-expanded
          onClick={() => cancel()}
        >
          <Icon name="social:person" label={t('views.profile.availability.availabilitySettings')} />
          <AvailabilityIndicator />
        </button>
      }
      actions={
        <>
          <DialogButton
            variant="text"
            className="availability-more"
            title={t('views.profile.availability.settings.tooltip')}
            onClick={() => {
              cancel();
              feature.open('AVAILABILITY');
            }}
          >
            {settings}
          </DialogButton>
          <DialogButton
            title={t('views.profile.availability.absence.reset.tooltip')}
            disabled={isSaving}
            onClick={() => void hold(reset)}
          >
            {t('general.button.reset')}
          </DialogButton>
          <DialogButton
            variant="contained"
            disabled={isWaiting}
            aria-busy={isSaving}
            onClick={() => void hold(saveChoice)}
          >
            {t('general.button.save')}
          </DialogButton>
        </>
      }
    >
      <div className="availability-popup">
        <Choice
          autoFocus
          hidesLabel={!option}
          label={t('views.profile.availability.absenceTime')}
          options={[
            { value: '', text: t('views.profile.availability.absenceTime'), disabled: true },
            ...awayOptions.map((value) => ({ value, text: textOf(value, t) })),
          ]}
          value={option}
          onChange={choose}
        />
        {isOwnDate && from && (
          <StyledTextField
            label={t('views.profile.availability.directive.startOfAbsence')}
            value={writeStart(from, texts.language.get())}
            slotProps={{ htmlInput: { readOnly: true } }}
          />
        )}
        {isOwnDate && (
          <DateField
            withTime
            minutesStep={1}
            startsOpen={former !== null}
            label={t('views.profile.availability.directive.endOfAbsence')}
            value={until}
            min={openedAt}
            helperText={isOver ? t('views.profile.availability.endBeforeStart') : undefined}
            onChange={(until) => setChoice({ ...choice, until })}
            onClose={giveUpDate}
          />
        )}
        {isForwardingCalls(stored) && (
          <p className="availability-forwarding">
            <Icon name="notification:phone_forwarded" />
            {t('views.profile.availability.isForwardingCalls')}
          </p>
        )}
      </div>
    </DialogFrame>
  );
}

function textOf(option: AwayOption, t: (key: string) => string): string {
  const [minutes] = /^\d+/.exec(option) ?? [];
  const text = t(`views.profile.availability.status.time.${minutes ? 'minutes' : option}`);
  return minutes ? `${minutes} ${text}` : text;
}

/** "5. Apr 2024 - 9:30:00" */
function writeStart(date: Date, language: string): string {
  const time = date.toLocaleTimeString('en-GB').replace(/^0/, '');
  return `${writePointedDate(date, language)} - ${time}`;
}
