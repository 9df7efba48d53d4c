import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

interface Mail {
  to: string;
  subject: string;
  text: string;
}

export type Mails = ReturnType<typeof createMails>;

/** Nothing leaves this machine: mails end as files in the data folder, and the console says where. */
export function createMails(data: string) {
  const folder = join(data, 'mails');
  return {
    async send({ to, subject, text }: Mail) {
      await mkdir(folder, { recursive: true });
      const file = join(folder, `${new Date().toISOString().replace(/\W/g, '-')}.txt`);
      // They hold links and passwords that only their reader should see.
      await writeFile(file, `To: ${to}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 });
      console.log(`Mail for ${to}: ${file}`);
    },
  };
}
