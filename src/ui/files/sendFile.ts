import type { FileRecord } from '../../protocol/files.ts';
import { fieldsOf } from '../../shared/checks/fieldsOf.ts';
import { RequestError } from '../../shared/requests/RequestError.ts';
import { sendForm, type FormSending } from '../../shared/requests/sendForm.ts';

const isRecord = <Stored>(answer: unknown): answer is Stored => Boolean(fieldsOf(answer)._id);

/** Stores a file on the server. Rejects when it was refused or the connection broke. */
export async function sendFile<Stored extends { _id: string } = FileRecord>(
  file: File,
  { additionalMetadata, ...sending }: FormSending & { additionalMetadata?: object },
): Promise<Stored> {
  const form = new FormData();
  form.append('file', file);
  form.append('sendFile', 'true');
  if (additionalMetadata) form.append('additionalMetadata', JSON.stringify(additionalMetadata));

  const { status, data } = await sendForm(form, sending);
  if (status < 400 && isRecord<Stored>(data)) return data;
  throw new RequestError(status, data);
}
