/*
 * Puts an HTML source field above its rendering by `StoredHtml`; both use one state, so each edit
 * is rendered at once.
 */
import { useState } from 'react';

import { StyledTextField } from '../../src/ui/inputs/StyledTextField.tsx';
import { StoredHtml } from '../../src/ui/stored/StoredHtml.tsx';

/**
 * Mixes a class, an inline colour, a spanning table cell, a link and a script, to compare with
 * what is shown.
 */
const stored = `<h2>Oil <em>and</em> water</h2>
<p class="ql-align-center"><span style="color: rgb(0, 138, 0);">Green</span> is good</p>
<table><tbody><tr><td colspan="2">Limits</td></tr><tr><td>Water</td><td>4 bar</td></tr></tbody></table>
<p><a href="https://example.com">More</a></p><script>alert('never')</script>`;

/** What somebody stored, and what of it is shown. */
export default function StoredHtmlSample() {
  const [html, setHtml] = useState(stored);
  return (
    <div style={{ display: 'grid', gap: 24 }}>
      <StyledTextField multiline label="HTML" value={html} onChange={({ target }) => setHtml(target.value)} />
      <StoredHtml html={html} />
    </div>
  );
}
