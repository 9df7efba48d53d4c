import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

interface Mail {
  to: string;
  subject: string;
  text: string;
  isHtml?: boolean;
}

interface PushMessage {
  /** The owner of the phone. */
  to: string;
  pushToken: string;
  /** What the phone hands to the app. */
  additionalData: object;
}

export type Mails = ReturnType<typeof createMails>;

/** Nothing leaves this machine: mails, text and push messages end as files in the data folder, and the console says where. */
export function createMails(data: string) {
  async function keep(folder: string, extension: string, content: string) {
    await mkdir(join(data, folder), { recursive: true });
    const name = `${new Date().toISOString().replace(/\W/g, '-')}-${randomUUID().slice(0, 8)}.${extension}`;
    const file = join(data, folder, name);
    // They hold links and passwords that only their reader should see.
    await writeFile(file, content, { mode: 0o600 });
    return file;
  }

  return {
    async send({ to, subject, text, isHtml }: Mail) {
      const type = isHtml ? 'Content-Type: text/html\n' : '';
      console.log(
        `Mail for ${to}: ${await keep('mails', 'txt', `To: ${to}\nSubject: ${subject.replaceAll(/\s+/g, ' ')}\n${type}\n${text}\n`)}`,
      );
    },
    async sms({ to, text }: Pick<Mail, 'to' | 'text'>) {
      console.log(`SMS for ${to}: ${await keep('mails', 'sms', `To: ${to}\n\n${text}\n`)}`);
    },
    async push(message: PushMessage) {
      console.log(`Push message for ${message.to}: ${await keep('pushes', 'json', JSON.stringify(message))}`);
    },
  };
}
