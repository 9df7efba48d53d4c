import { UNREGISTERED_NAME } from '../../../protocol/connection.ts';
import type { TextTable } from '../../app/translations.ts';

/** The platform's own word for somebody without a name is English: it is shown in the reader's language. */
export const memberName = (t: TextTable, name?: string | null): string =>
  name && name !== UNREGISTERED_NAME ? name : t('conference.unregistered-name');
