import createPurifier from 'dompurify';

// An own instance: its hook stays out of other uses.
const purifier = createPurifier(window);

purifier.addHook('afterSanitizeAttributes', (node) => {
  if (node.tagName !== 'A') return;
  node.setAttribute('rel', 'noopener noreferrer');
  // In place it would take the app's own page away.
  node.setAttribute('target', '_blank');
  node.setAttribute('vuzix-focus', 'true');
});

export function sanitizeStoredHtml(html: string): string {
  return purifier.sanitize(html, {
    USE_PROFILES: { html: true },
    // The attribute `style` stays: editors write colours with it.
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'textarea', 'select'],
    // Web, mail and telephone, and addresses without a scheme; pictures may also carry their data.
    ALLOWED_URI_REGEXP: /^(?:https?:|mailto:|tel:|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
  });
}
