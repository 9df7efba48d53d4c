import { Icon } from '../../../../../ui/icons/Icon.tsx';

/** What a trainer should know of a lesson. */
export function LessonNote({ text }: { text: string }) {
  return (
    <p className="training-note">
      <Icon name="info" />
      {text}
    </p>
  );
}
