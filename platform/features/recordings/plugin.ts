/*
 * Offers the upload routes of recordings as a plugin.
 */
import type { Plugin } from '../../core/plugin.ts';
import { recordingUploads } from './api.ts';

export default { api: [recordingUploads] } satisfies Plugin;
