import createPurifier from 'dompurify';

// An own instance: its hook stays out of other uses.
const purifier = createPurifier(window);

purifier.addHook('afterSanitizeAttributes', (node) => {
  if (node.tagName === 'A') node.setAttribute('rel', 'noopener noreferrer');
});

export function sanitizeStoredHtml(html: string): string {
  return purifier.sanitize(html, {
    USE_PROFILES: { html: true },
    // The attribute `style` stays: editors write colours with it.
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'textarea', 'select'],
    ADD_ATTR: ['target'],
    // Web, mail and telephone, and addresses without a scheme; pictures may also carry their data.
    ALLOWED_URI_REGEXP: /^(?:https?:|mailto:|tel:|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
  });
}
