import { useEffect, useEffectEvent, useState, type DragEvent } from 'react';

import type { FileConfig } from '../../../../protocol/files.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { ChosenFile } from '../../../../ui/files/ChosenFile.tsx';
import { DropArea } from '../../../../ui/files/DropArea.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { createAreaUploads, type AreaSettings } from './areaUploads.ts';
import { acceptedTypes } from './rules.ts';

import './dropzone.css';

/** In characters. */
const NAME_END = 9;

interface DropzoneProps extends Omit<AreaSettings, 'maxFiles'> {
  isVisible: boolean;
  /** 10 unless told. */
  maxFiles?: number;
  /** The key of the prompt. */
  placeholder?: string;
  on: {
    /** Called after each file that the server took. */
    'DROPZONE:UPLOAD:SUCCESS'(): void;
    /** The page now hides the area. */
    'DROPZONE:CLOSED'(): void;
  };
}

const promptFor = ([first, ...others]: readonly string[]) =>
  first === 'models' && others.length === 0
    ? 'general.label.dropzone.placeholder.models'
    : 'general.label.dropzone.placeholder';

/** The upload area: a panel over its page, into which files are dropped or picked. */
export function Dropzone({ isVisible, placeholder, on, maxFiles = 10, ...target }: DropzoneProps) {
  const shell = useShell();
  const { app, fileService, logger, toast } = shell;
  const t = useTexts();
  const [area] = useState(() => shell.ofSignIn().own(createAreaUploads));
  const uploads = useValue(area.uploads).filter(({ url }) => url === target.url);
  const rules = useValue(fileService.fileConfig);
  const types = rules && acceptedTypes(rules, target.acceptedFiles);

  const close = () => on['DROPZONE:CLOSED']();

  const tellArrival = useEffectEvent(() => on['DROPZONE:UPLOAD:SUCCESS']());
  useEffect(() => area.onStored(tellArrival), [area]);

  const giveUp = useEffectEvent((reason: unknown) => {
    logger.error(`Dropzone: ${String(reason)}`);
    toast.show({ text: 'general.label.error', type: 'error' });
    close();
  });

  const checkRules = useEffectEvent((given: FileConfig) => {
    if (!acceptedTypes(given, target.acceptedFiles)) giveUp('Invalid accepted files config.');
  });

  useEffect(() => {
    if (!isVisible) return;
    // A phone's file picker is another app, which must not count as leaving this one. Without it, leaving does count, or
    // no call would wake the phone.
    const stay = (inIntent: boolean) => void Object.assign(app.state, { inIntent });
    stay(true);
    let isShown = true;
    fileService.getFileConfig().then(
      (given) => isShown && checkRules(given),
      (error: unknown) => isShown && giveUp(error),
    );
    return () => {
      isShown = false;
      stay(false);
    };
  }, [app, fileService, isVisible]);

  function take(files: File[]) {
    if (!rules) return;
    for (const file of files) void area.add(file, { ...target, maxFiles }, rules);
  }

  /** What misses the target and falls on the panel or beside it is meant for it too. */
  function takeStray(event: DragEvent) {
    if (event.defaultPrevented) return;
    event.preventDefault();
    take([...event.dataTransfer.files]);
  }

  if (!isVisible) return null;
  return (
    <DialogWindow
      className="dropzone is-visible"
      onClose={close}
      onDragOver={(event) => event.preventDefault()}
      onDrop={takeStray}
    >
      <DialogFrame title={t('general.label.dropzone.title')} onClose={close} className="dropzone-content">
        {types ? (
          <DropArea mimeTypes={types} multiple onFiles={take}>
            <Icon name="file:cloud_upload" size={48} />
            {t(placeholder ?? promptFor(target.acceptedFiles))}
          </DropArea>
        ) : (
          <ListNotice text={t('general.label.loading')} />
        )}
        {uploads.length > 0 && (
          <ul>
            {uploads.map(({ id, file, percent, stop, retry }) => (
              <li key={id}>
                <ChosenFile file={file} />
                {retry ? (
                  <DialogButton onClick={retry} aria-label={`${t('general.button.tryAgain')}: ${file.name}`}>
                    {t('general.button.tryAgain')}
                  </DialogButton>
                ) : (
                  <progress max={100} value={percent} aria-label={file.name} />
                )}
                <small dir="auto">
                  <span>{file.name.slice(0, -NAME_END)}</span>
                  {file.name.slice(-NAME_END)}
                </small>
                <IconButton
                  className="is-disc"
                  icon="close"
                  iconSize={20}
                  label={`${t('dialog.filemanager.button.stopUploadLocalRecording')}: ${file.name}`}
                  disabled={percent === 100}
                  onClick={stop}
                />
              </li>
            ))}
          </ul>
        )}
      </DialogFrame>
    </DialogWindow>
  );
}
