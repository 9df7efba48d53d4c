import type { Records } from '../../core/records.ts';
import { openContents } from './table.ts';

type Texts = Record<string, string>;

/** By name and language. Where a language is missing, people read English. */
const TEXTS: Record<string, Texts> = {
  cookie: {
    en: `<p>Frostmark RemoteService only uses what it needs to work:</p>
<ul>
<li><strong>token</strong> keeps you signed in. It is deleted when you sign out.</li>
<li><strong>Settings</strong> such as your language, camera and microphone stay on this device.</li>
</ul>
<p>Nothing is passed on, and nobody follows what you do on other sites. More in our <a href="/api/contentmanagement/title/privacy/html">privacy policy</a>.</p>`,
    de: `<p>Frostmark RemoteService verwendet nur, was es zum Arbeiten braucht:</p>
<ul>
<li><strong>token</strong> hält Sie angemeldet. Es wird gelöscht, wenn Sie sich abmelden.</li>
<li><strong>Einstellungen</strong> wie Sprache, Kamera und Mikrofon bleiben auf diesem Gerät.</li>
</ul>
<p>Nichts wird weitergegeben, und niemand verfolgt, was Sie auf anderen Seiten tun.</p>`,
  },
  legal_notice: {
    en: `<h3>Frostmark Example Company</h3>
<p>Service Road 1<br>12345 Sampletown</p>
<p>Telephone <a href="tel:+4955501234">+49 555 01234</a><br>E-mail <a href="mailto:service@example.com">service@example.com</a></p>
<h3>Responsible for the content</h3>
<p>Lea Lead, at the address above</p>`,
    de: `<h3>Frostmark Beispielgesellschaft</h3>
<p>Servicestraße 1<br>12345 Musterstadt</p>
<p>Telefon <a href="tel:+4955501234">+49 555 01234</a><br>E-Mail <a href="mailto:service@example.com">service@example.com</a></p>
<h3>Verantwortlich für den Inhalt</h3>
<p>Lea Lead, Anschrift wie oben</p>`,
  },
  privacy: {
    en: `<h3>What we keep</h3>
<p>Your name and e-mail address, when you signed in and on which device, and who was in a call with whom.</p>
<h3>What we don't keep</h3>
<p>Picture and sound of your calls, unless everybody in the call agreed to a recording.</p>
<h3>Your rights</h3>
<p>You may ask at any time what is stored about you, and have it corrected or deleted: <a href="mailto:privacy@example.com">privacy@example.com</a>. How calls are protected is described at <a href="https://example.com/security">example.com/security</a>.</p>`,
    de: `<h3>Was wir speichern</h3>
<p>Ihren Namen und Ihre E-Mail-Adresse, wann und mit welchem Gerät Sie sich angemeldet haben und wer mit wem gesprochen hat.</p>
<h3>Was wir nicht speichern</h3>
<p>Bild und Ton Ihrer Gespräche, außer wenn alle im Gespräch einer Aufnahme zugestimmt haben.</p>
<h3>Ihre Rechte</h3>
<p>Sie können jederzeit erfahren, was über Sie gespeichert ist, und es berichtigen oder löschen lassen: <a href="mailto:privacy@example.com">privacy@example.com</a>.</p>`,
  },
  terms_of_use: {
    en: `<p>Use Frostmark RemoteService to help people with their machines, and for nothing else.</p>
<ol>
<li>Safety first: whoever stands before the machine decides what is done.</li>
<li>Keep your password to yourself, and give your service number only to people you trust.</li>
<li>Ask before you record, and show no people who don't want to be seen.</li>
</ol>`,
  },
  help_system: {
    en: `<h1>Help</h1>
<h2>Get help with a machine</h2>
<ol><li>Open <strong>Get service</strong>.</li><li>Call your service partner and read them your service number and password.</li><li>Allow camera and microphone. Your partner joins by themselves.</li></ol>
<h2>Help somebody</h2>
<ol><li>Sign in and open <strong>Provide service</strong>.</li><li>Enter the number and the password that you were told.</li></ol>
<h2>No picture or sound?</h2>
<p>Open the menu and choose your camera and microphone again. If that doesn't help, open <strong>Information</strong> and report the problem.</p>`,
  },
};

/** The first text is what the system came with; nobody has written their own yet. */
export function addDemoTexts(records: Records) {
  const contents = openContents(records);
  for (const [_id, texts] of Object.entries(TEXTS)) {
    const entries = Object.entries(texts).map(([language, defaultContent]) => ({
      language,
      content: '',
      defaultContent,
    }));
    contents.save({ _id, entries });
  }
}

export function enableHelp({ teams }: Records) {
  for (const team of teams.all()) teams.save({ ...team, features: [...team.features, 'HELP_SYSTEM'] });
}
