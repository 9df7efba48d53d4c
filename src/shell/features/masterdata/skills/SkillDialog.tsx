import type { Team } from '../../../../protocol/administration.ts';
import type { Skill } from '../../../../protocol/skills.ts';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { ColorChoice } from '../../../../ui/inputs/ColorChoice.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { Toggle } from '../../../../ui/inputs/Toggle.tsx';
import { Tags } from '../../../../ui/Tags.tsx';
import { SaveActions } from '../../../components/records/SaveActions.tsx';
import { findIn } from '../../../components/records/useDraft.ts';
import { useForm } from '../../../components/records/useForm.ts';
import { useSaveOnce } from '../../../components/records/useSaveOnce.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService } from '../../../core/useShell.ts';
import { createMasterdata } from '../masterdata.ts';
import { SelectSeveral } from '../SelectSeveral.tsx';
import { draftOf, faultsOf, skillIn } from './skillDraft.ts';

import '../masterdata.css';

interface Locals {
  /** Without one it's about a new skill. */
  data?: Skill;
  teams: readonly Team[];
}

/** In the order in which they are asked for; German goes by "ge". */
const LANGUAGES = ['en', 'fr', 'ge', 'ru', 'es', 'it'];

/** The form with its record, whose further fields go back as they came. */
const formOf = (stored?: Skill) => ({ ...draftOf(stored), stored });

/** Names and colours a skill, and says who can have it. */
export default function SkillDialog({ locals, close, cancel }: DialogProps<Locals>) {
  const { data, teams } = locals;
  const masterdata = useService(createMasterdata);
  const t = useTexts();
  const text = (name: string) => t(`admin.customfield.text.${name}`);
  const { form, draft, faults, isSaving, change, field, save } = useForm(formOf(data), {
    find: findIn(masterdata.getSkills, data, formOf),
    check: (draft) =>
      Object.fromEntries(faultsOf(draft).map((name) => [name, t(`admin.customfield.error.${name}`)])),
  });
  const { color, names, multipleValuesAllowed, isGlobal, team } = draft;

  const saveOnce = useSaveOnce(data ? undefined : masterdata.getSkills, ({ name }) => name);

  const submit = async () => {
    const isSaved = await save(({ stored, ...draft }) =>
      saveOnce(draft.name, (_id) =>
        masterdata.saveSkill({
          ...(stored ?? (_id ? { _id } : { selectedTeam: 'global' })),
          ...skillIn(draft),
        }),
      ),
    );
    if (isSaved) close();
  };

  return (
    <DialogFrame
      title={text('customFields')}
      tools={<Tags tags={[{ text: text('exampleTag'), color: `#${color}` }]} />}
      actions={
        <SaveActions
          isSaving={isSaving}
          saveText={text(data ? 'save' : 'create')}
          onSave={submit}
          onCancel={cancel}
        />
      }
    >
      <form ref={form} className="masterdata-form" onSubmit={(event) => event.preventDefault()}>
        <StyledTextField label={text('name')} {...field('name')} />
        <StyledTextField
          label={t('admin.customfield.button.Priority')}
          placeholder="0-999"
          required
          {...field('priority')}
          slotProps={{ htmlInput: { inputMode: 'numeric', maxLength: 3 } }}
        />
        <ColorChoice label={`${text('color')}:`} value={color} onChange={(color) => change({ color })} />
        {LANGUAGES.map((language) => (
          <StyledTextField
            key={language}
            label={text(`${language}Trans`)}
            value={names[language] ?? ''}
            onChange={({ target }) => change({ names: { ...names, [language]: target.value } })}
            error={language in faults}
            helperText={faults[language]}
          />
        ))}
        <Toggle
          label={text('multipleValues')}
          value={multipleValuesAllowed}
          onChange={(multipleValuesAllowed) => change({ multipleValuesAllowed })}
        />
        <Toggle
          label={text('applyToEveryone')}
          value={isGlobal}
          onChange={(isGlobal) => change({ isGlobal, team: isGlobal ? null : team })}
        />
        {!isGlobal && (
          <SelectSeveral
            label={text('applyTo')}
            group="Teams"
            items={teams.map(({ _id, name }) => ({ id: _id, text: name }))}
            chosen={team ?? []}
            onChange={(team) => change({ team })}
          />
        )}
      </form>
    </DialogFrame>
  );
}
