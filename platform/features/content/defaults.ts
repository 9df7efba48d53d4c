import { PRIVACY_TAGS, type ContentTemplate } from '../../../src/protocol/contentManagement.ts';
import { LANGUAGE_CODES } from '../../../src/shared/texts/texts.ts';

type Texts = Record<string, string>;

/** The texts by name and language. If a language is missing, people read English. */
const TEXTS = {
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
    en: `<div class="privacy-article">
<h3>What we keep</h3>
<table>
<tr><th>What</th><th>Why</th><th>How long</th></tr>
<tr><td>Your name and e-mail address</td><td>So that colleagues find you</td><td>While you have an account</td></tr>
<tr><td>When you signed in, and on which device</td><td>To protect your account</td><td>Until you sign out</td></tr>
<tr><td>Who was in a call with whom</td><td>For the call history</td><td>Until the call is deleted</td></tr>
</table>
<h3>What we don't keep</h3>
<p>Picture and sound of your calls, unless everybody in the call agreed to a recording.</p>
<h3>Your rights</h3>
<p>You may ask at any time what is stored about you, and have it corrected or deleted: <a href="mailto:privacy@example.com">privacy@example.com</a>. How calls are protected is described at <a href="https://example.com/security">example.com/security</a>.</p>
</div>`,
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
  password_reset: {
    en: `<p>Hello <%= name %>,</p>
<p>Open this link to get a new password:</p>
<p>
<%= link %>
</p>`,
  },
  new_password: {
    en: `<p>Hello ###name###,</p>
<p>This is your new password:</p>
<p>
###password###
</p>`,
  },
  registration: {
    en: `<p>Hello ###name###,</p>
<p>you have an account now. Open ###link### and sign in as ###email### with this password:</p>
<p>
###password###
</p>`,
  },
  account_update: {
    en: `<p>Hello ###name###,</p>
<p>your account has changed. Open ###link### and sign in as ###email### with this password:</p>
<p>
###password###
</p>`,
  },
} satisfies Record<string, Texts>;

export type TemplateTitle = keyof typeof TEXTS;

interface Traits extends Partial<Pick<ContentTemplate, 'tags' | 'mimeType' | 'variables'>> {
  titles?: Texts;
}

const { included, narrowOnly, alwaysOpen, hololens } = PRIVACY_TAGS;

const TRAITS: Record<TemplateTitle, Traits> = {
  privacy: { tags: [included, hololens], titles: { en: 'Privacy policy', de: 'Datenschutzerklärung' } },
  cookie: { tags: [included], titles: { en: 'Cookies', de: 'Cookies' } },
  terms_of_use: { tags: [included, narrowOnly], titles: { en: 'Terms of use', de: 'Nutzungsbedingungen' } },
  legal_notice: { tags: [included, alwaysOpen], titles: { en: 'Legal notice', de: 'Impressum' } },
  help_system: {},
  password_reset: { mimeType: 'ejs', variables: ['name', 'link'] },
  new_password: { variables: ['name', 'password'] },
  registration: { variables: ['name', 'email', 'link', 'password'] },
  account_update: { variables: ['name', 'email', 'link', 'password'] },
};

export const TEMPLATE_TITLES = Object.keys(TRAITS) as TemplateTitle[];

/** The template with which the system comes, as long as nobody has written their own text. */
export function defaultTemplate(title: TemplateTitle): Omit<ContentTemplate, '_id'> {
  const { tags = [], mimeType = 'html', variables = [], titles = {} } = TRAITS[title];
  const texts: Texts = TEXTS[title];
  const data = LANGUAGE_CODES.map((language) => ({
    language,
    title: titles[language] ?? '',
    content: null,
    defaultContent: texts[language] ?? null,
  }));
  return { title, tags, mimeType, variables, data };
}
