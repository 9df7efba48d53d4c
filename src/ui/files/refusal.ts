import {
  getMaxFileSize,
  getSupportedMimeTypes,
  isValidFileSize,
  maxFileSizeByType,
  mimeTypeOf,
} from '../../shared/rules/uploadRules.ts';
import type { Kit } from '../kit.ts';

/** Why a file cannot be uploaded, in words; nothing when it can. */
export function refusalOf(
  file: File,
  wantedMimeTypes: string[],
  { t, uploadRules }: Pick<Kit, 't' | 'uploadRules'>,
): string | undefined {
  if (!uploadRules?.maxFileSize) return t('reusable.dropzone.error.serverError');
  const type = mimeTypeOf(file) ?? '';
  if (!getSupportedMimeTypes(uploadRules, wantedMimeTypes).includes(type)) {
    return `${file.name}: ${t('reusable.dropzone.error.fileTypeNotAccepted')}`;
  }
  if (file.size === 0) return t('reusable.dropzone.error.fileEmpty', { '{0}': file.name });
  if (isValidFileSize(uploadRules, file)) return undefined;

  const maxFileSize = getMaxFileSize(uploadRules);
  const isAboveAll = file.size > maxFileSize * 1024 * 1024;
  const limit = isAboveAll ? maxFileSize : maxFileSizeByType(uploadRules, type);
  // The name comes last, as it may hold a placeholder itself.
  const values = { '{1}': `${limit} MB`, '{0}': file.name };
  return isAboveAll
    ? t('reusable.dropzone.error.fileSizeTooLarge', values)
    : t('reusable.dropzone.error.fileTypeSizeTooLarge', values);
}
