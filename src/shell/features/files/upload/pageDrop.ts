import type { FileConfig } from '../../../../protocol/files.ts';
import { UnknownOutcome } from '../../../../shared/requests/deliver.ts';
import { dataOf } from '../../../../shared/requests/RequestError.ts';
import { allMimeTypes, isValidFileSize } from '../../../../shared/rules/uploadRules.ts';
import type { Shell, SignInShell } from '../../../core/shell.ts';
import { dispositionOf, dropTargetOf } from './rules.ts';
import { createUploader } from './uploader.ts';

import './pageDrop.css';

function element(tag: string, className: string, ...content: (Node | string)[]) {
  const made = Object.assign(document.createElement(tag), { className });
  made.append(...content);
  return made;
}

/** The overlay would cover it, and take the files that are meant for it. */
function hasUploadArea() {
  const frame = document.querySelector<HTMLIFrameElement>('iframe[name="rc-frame"]');
  const inFrame = frame?.contentDocument?.querySelector('.drop-area, [contenteditable="true"]');
  return Boolean(inFrame ?? document.querySelector('.drop-area'));
}

/** Says what may be dropped, until `signal` ends. */
export async function showOverlay({ fileService, texts }: Shell, signal: AbortSignal): Promise<void> {
  const rules = await fileService.getFileConfig();
  if (signal.aborted || hasUploadArea()) return;
  // The server may take more, such as the chat's voice messages, for which a drop has no list.
  const types = [...new Set(allMimeTypes(rules))].filter((type) => dropTargetOf(rules, { type }));
  const tags = types.flatMap((type) => [
    element('span', 'drag-service-support-tag', type.toLowerCase()),
    ' ',
  ]);
  const content = element(
    'div',
    'drag-service-content',
    element('span', 'material-icons', 'insert_drive_file'),
    element('h2', '', texts.t('services.dragservice.drophere')),
    element('p', '', texts.t('services.dragservice.supportedformats')),
    element('div', 'drag-service-support-tags', ...tags),
  );
  const overlay = document.body.appendChild(element('div', 'drag-service-wrapper', content));
  signal.addEventListener('abort', () => overlay.remove());
}

async function store({ feature, logger, own, texts }: SignInShell, file: File, rules: FileConfig) {
  const { upload, tell, tellRefusal } = own(createUploader);
  const target = dropTargetOf(rules, file);
  if (!target) {
    const text = [texts.t('services.dragservice.unsupported', { filename: file.name }), file.type];
    tell({ text: text.filter(Boolean).join(' - '), type: 'error', icon: 'content:block' }, file);
    return;
  }
  if (!isValidFileSize(rules, file)) {
    tellRefusal('FILE_SIZE_EXCEEDED', file, rules, allMimeTypes(rules));
    logger.error('File size is too large.');
    return;
  }

  tell(
    { text: `${texts.t('services.dragservice.uploading')} ${file.name}`, icon: 'file:cloud_upload' },
    file,
  );
  try {
    const headers = { 'Content-Disposition': dispositionOf(file) };
    await upload(file, { url: '/api/files', params: { fileName: file.name }, headers });
  } catch (error) {
    logger.error(new Date(), error);
    if (tellRefusal(dataOf(error), file, rules, allMimeTypes(rules))) return;
    const text =
      error instanceof UnknownOutcome
        ? `${file.name}: ${texts.t('general.label.error.unanswered')}`
        : `${texts.t('services.dragservice.error')} - ${file.name}`;
    tell({ text, type: 'error', icon: 'alert:warning' }, file);
    return;
  }
  feature.open(target.dialog, target.params, true);
}

/** Stores each file, and opens the dialog that shows it. Rejects when the server's rules cannot be had. */
export async function storeFiles(shell: SignInShell, files: File[]): Promise<void> {
  await shell.own(createUploader).untilSent(async () => {
    const rules = await shell.fileService.getFileConfig();
    await Promise.all(files.map((file) => store(shell, file, rules)));
  });
}
