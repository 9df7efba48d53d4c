import type { MediaFile } from '../../../src/protocol/files.ts';
import type { Records } from '../../core/records.ts';
import { addDemoFile } from './fileStore.ts';

/** Adds demo files as an editor would have uploaded them, with its `fields`. Pictures are drawings of 960 by 600. */
export function demoMediaFiles(records: Records, kind: string, fields: object) {
  let count = 0;
  return (name: string, contentType: string, content: string | Buffer): MediaFile => {
    // Clients know a stored thumbnail by the length of its id.
    const id = `demo-${kind}-${++count}-`.padEnd(24, '0');
    const fileType = contentType.replace(/\/.*/, '');
    const thumbnail = fileType === 'image' ? id : undefined;
    const metadata = { owner: 'expert', ...fields, thumbnail };
    addDemoFile(records, { _id: id, filename: name, contentType, metadata }, content);
    return { id, fileType, name, ...(thumbnail && { thumbnailId: id, width: 960, height: 600 }) };
  };
}
