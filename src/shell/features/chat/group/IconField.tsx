import { useEffect } from 'react';

import { mimeTypeOf } from '../../../../shared/rules/uploadRules.ts';
import { DropArea } from '../../../../ui/files/DropArea.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';

const SIZE = 150;
const USUAL = { mimeTypes: ['image/jpeg', 'image/png'], maxSize: 10 };

/** The middle of a picture, as a small square in a data address. */
async function iconOf(file: File): Promise<string> {
  const picture = new Image();
  picture.src = URL.createObjectURL(file);
  await picture.decode().finally(() => URL.revokeObjectURL(picture.src));
  const scale = SIZE / Math.min(picture.width, picture.height);
  const [width, height] = [picture.width * scale, picture.height * scale];
  const canvas = Object.assign(document.createElement('canvas'), { width: SIZE, height: SIZE });
  canvas.getContext('2d')?.drawImage(picture, (SIZE - width) / 2, (SIZE - height) / 2, width, height);
  return canvas.toDataURL();
}

export function IconField({ address, onChange }: { address?: string; onChange(icon: string | null): void }) {
  const { fileService, logger, toast } = useShell();
  const t = useTexts();
  const rules = useValue(fileService.fileConfig);
  useEffect(() => void fileService.getFileConfig().catch(logger.error), [fileService, logger]);
  if (!rules) return null;

  const images = typeof rules.images === 'object' && rules.images.maxSize ? rules.images : USUAL;
  const mimeTypes = [...USUAL.mimeTypes, ...(images.mimeTypes ?? [])];

  function choose([file]: File[]) {
    if (!file) return;
    const values = { filename: file.name, maxsize: `${images.maxSize} MB` };
    const refuse = (reason: 'invalidFileType' | 'fileSizeTooLarge') =>
      toast.show({ text: t(`directive.dropzone.error.${reason}`, values), type: 'error' });
    if (!mimeTypes.includes(mimeTypeOf(file) ?? '')) refuse('invalidFileType');
    else if (file.size > Number(images.maxSize) * 1024 * 1024) refuse('fileSizeTooLarge');
    else iconOf(file).then(onChange, () => refuse('invalidFileType'));
  }

  return (
    <div className="chat-group-icon">
      {address ? (
        <>
          <img src={address} alt="" />
          <IconButton
            className="is-disc"
            icon="delete"
            iconSize={20}
            label={t('dialog.create.chat.group.removeIcon')}
            onClick={() => onChange(null)}
          />
        </>
      ) : (
        <DropArea mimeTypes={mimeTypes} onFiles={choose}>
          <Icon name="add_a_photo" size={32} />
          {t('dialog.create.chat.group.upload')}
        </DropArea>
      )}
    </div>
  );
}
