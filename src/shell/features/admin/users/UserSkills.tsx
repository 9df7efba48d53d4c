import type { Skill } from '../../../../protocol/skills.ts';
import { Tags } from '../../../../ui/Tags.tsx';
import type { Form } from '../../../components/records/useForm.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { getTranslatedName, type UserDraft } from './userForm.ts';

/** What the user can do. Values can only be taken away here. */
export function UserSkills({ form: { draft, change }, skills }: { form: Form<UserDraft>; skills: Skill[] }) {
  const { feature, texts } = useShell();
  const t = useTexts();
  const { customValues } = draft;

  const remove = (skill: Skill, place: number) =>
    change({
      customValues: customValues.map((entry) =>
        String(entry.id) === String(skill._id)
          ? { ...entry, value: entry.value.filter((_, index) => index !== place) }
          : entry,
      ),
    });

  return (
    <section className="user-skills">
      <h3>{t(feature.getFeature('SKILLS').i18n ?? '')}</h3>
      {skills.map((skill) => {
        const { value = [] } = customValues.find(({ id }) => String(id) === String(skill._id)) ?? {};
        const tags = value.map((text) => ({ text, color: `#${skill.color}` }));
        return (
          <div key={skill._id}>
            <span>{getTranslatedName(skill, texts.language.get())}</span>
            <Tags tags={tags} onRemove={(place) => remove(skill, place)} />
          </div>
        );
      })}
      <p>{t('admin.user.customFields.hint')}</p>
    </section>
  );
}
