interface ContentPage {
  /** Text key of the dialog's title. */
  title: string;
  /** Text keys for handing the page to somebody. */
  shareTitle: string;
  shareMessage: string;
  /** Id of the element that holds the text. */
  id: string;
  /** Its links lead out of the client. */
  opensLinksOutside: boolean;
}

const legalPage = (name: string, id: string, title: string): ContentPage => ({
  title,
  shareTitle: `feature.title.${name}`,
  shareMessage: `general.label.share.${name}.message`,
  id,
  opensLinksOutside: true,
});

const known: Record<string, ContentPage> = {
  cookie: legalPage('cookie', 'cookie-content-container', 'feature.title.cookie'),
  legal_notice: legalPage('legal', 'legal-notice-content-container', 'dialog.legalNotice.title'),
  privacy: legalPage('privacy', 'privacy-policy-content-container', 'dialog.privacyPolicy.title'),
};

/** How the text is shown that the server keeps under this name. */
export const contentPage = (name: string): ContentPage =>
  known[name] ?? {
    title: `feature.title.${name}`,
    shareTitle: `feature.title.${name}`,
    shareMessage: 'general.label.share.message',
    id: name,
    opensLinksOutside: false,
  };
