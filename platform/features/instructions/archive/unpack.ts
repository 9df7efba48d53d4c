import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type { FileRecord } from '../../../../src/protocol/files.ts';
import type { EditedInstruction } from '../../../../src/protocol/instructions.ts';
import { parseAnswer } from '../../../../src/shared/requests/answers.ts';
import { filesOf } from '../../../../src/shared/rules/instructionFiles.ts';
import { getMaxFileSize } from '../../../../src/shared/rules/uploadRules.ts';
import { fieldsOf, textOf } from '../../../core/fieldsOf.ts';
import { isModestJson } from '../../../core/json.ts';
import { hasShape } from '../../../core/shape.ts';
import type { FileStore } from '../../files/fileStore.ts';
import { partsOf, readText } from '../../files/multipart.ts';
import { receiveFile, UPLOAD_RULES, withinLimits } from '../../files/transfer.ts';
import { checkedInstruction, INSTRUCTION, LARGEST_RECORD } from '../checks.ts';
import { folderOf, RECORD_ENTRY, withFiles } from './layout.ts';
import { invalidArchive, readZip, type ZipEntry } from './readZip.ts';

const LARGEST_UNPACKED = getMaxFileSize(UPLOAD_RULES) * 1024 * 1024;
const MOST_FILES = 1000;
const MOST_FIELDS = 50;
const LEFT_BY_A_SYSTEM = /\/(\.[^/]*|Thumbs\.db|desktop\.ini)$/;

async function receiveArchive(request: Request, path: string) {
  let fields = 0;
  for await (const part of partsOf(request)) {
    if (part.filename !== undefined) {
      // Leaving the loop drops the rest of the form, so the file is written first.
      await writeFile(path, withinLimits(part, part.filename, 'application/zip'));
      return;
    }
    if (++fields > MOST_FIELDS) break;
    await readText(part.content);
  }
  throw invalidArchive();
}

/** Somebody who has unpacked an archive may pack it again with its folder, and with what their system left in it. */
function ownEntries(entries: ZipEntry[]): ZipEntry[] {
  const record =
    entries.find(({ name }) => name === RECORD_ENTRY) ??
    entries.find(({ name }) => name.replace(/^[^/]*\//, '') === RECORD_ENTRY);
  if (!record) throw invalidArchive();
  const top = record.name.slice(0, -RECORD_ENTRY.length);
  return entries
    .filter(({ name }) => name.startsWith(top) && !LEFT_BY_A_SYSTEM.test(name))
    .map((entry) => ({ ...entry, name: entry.name.slice(top.length) }));
}

async function recordIn(entries: ZipEntry[]) {
  const entry = entries.find(({ name }) => name === RECORD_ENTRY);
  const json = entry ? await readText(entry.content(), LARGEST_RECORD) : '';
  const record = isModestJson(Buffer.from(json)) && parseAnswer(json);
  if (!hasShape(record, { ...INSTRUCTION, contentTypes: {} })) throw invalidArchive();
  return { instruction: checkedInstruction(record), contentTypes: fieldsOf(record.contentTypes) };
}

async function store(entries: ZipEntry[], owner: string, fileStore: FileStore): Promise<EditedInstruction> {
  if (entries.reduce((sum, { size }) => sum + size, 0) > LARGEST_UNPACKED) throw invalidArchive();
  const { instruction, contentTypes } = await recordIn(entries);
  const files = new Map(filesOf(instruction).map((file) => [file.id, file]));
  if (files.size > MOST_FILES) throw invalidArchive();

  const stored = new Map<string, FileRecord>();
  try {
    for (const [id, { name: filename }] of files) {
      const folder = folderOf(id);
      const entry = entries.find(
        ({ name }) => name.startsWith(folder) && /^[^/]+$/.test(name.slice(folder.length)),
      );
      if (!entry) throw invalidArchive();
      const part = { name: 'file', filename, type: textOf(contentTypes[id]), content: entry.content() };
      const record = await receiveFile(part, owner, fileStore, ['images', 'videos', 'documents']);
      stored.set(id, fileStore.update({ ...record, metadata: { ...record.metadata, instructionId: null } }));
    }
  } catch (error) {
    for (const { _id } of stored.values()) await fileStore.remove(_id);
    throw error;
  }

  return withFiles({ ...instruction, sharedWithUsers: [], sharedWithTeams: [] }, (file) => {
    const record = stored.get(file.id);
    return record && { ...file, id: record._id, thumbnailId: record.metadata?.thumbnail ?? undefined };
  });
}

/**
 * The instruction in an uploaded archive, its files stored as the owner's, who is asked for when the archive has come.
 * Nothing stays of one that is refused.
 */
export async function unpack(
  request: Request,
  owner: () => string,
  fileStore: FileStore,
): Promise<EditedInstruction> {
  const folder = await mkdtemp(join(tmpdir(), 'import-'));
  try {
    const path = join(folder, 'archive.zip');
    await receiveArchive(request, path);
    return await store(ownEntries(await readZip(path)), owner(), fileStore);
  } finally {
    await rm(folder, { recursive: true });
  }
}
