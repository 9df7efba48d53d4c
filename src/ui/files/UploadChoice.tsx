import { DialogButton } from '../dialogs/DialogButton.tsx';
import { IconButton } from '../icons/IconButton.tsx';
import { useKit } from '../kit.ts';

interface UploadChoiceProps {
  name: string;
  onRetry(): void;
  onDrop(): void;
}

/** What can become of a file that got no answer. */
export function UploadChoice({ name, onRetry, onDrop }: UploadChoiceProps) {
  const { t } = useKit();
  const tryAgain = t('general.button.tryAgain');
  return (
    <>
      <DialogButton aria-label={`${tryAgain}: ${name}`} onClick={onRetry}>
        {tryAgain}
      </DialogButton>
      <IconButton icon="close" label={`${t('general.button.delete')} ${name}`} onClick={onDrop} />
    </>
  );
}
