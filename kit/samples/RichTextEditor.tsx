/*
 * Shows the rich text editor in three settings: with pictures, without them and inside a dialog.
 * The first editor, the dialog's editor and the plain HTML field all write the same `step`, which
 * `StoredHtml` renders as well. A change in one therefore reaches the others at once, which makes
 * it visible what HTML the editor produces and accepts.
 */
import { useState } from 'react';

import { DialogButton } from '../../src/ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../src/ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../src/ui/dialogs/DialogWindow.tsx';
import { RichTextEditor } from '../../src/ui/editor/RichTextEditor.tsx';
import { withPictures } from '../../src/ui/editor/richTextEditorConfig.ts';
import { StyledTextField } from '../../src/ui/inputs/StyledTextField.tsx';
import { StoredHtml } from '../../src/ui/stored/StoredHtml.tsx';

/**
 * Joined without separators, so no white space arises between the blocks. The line breaks inside
 * `pre` are content: an HTML parser drops the first one directly after the tag, and the second
 * remains as an empty line.
 */
const description = [
  '<h2>Changing the oil filter</h2>',
  '<p>Let the engine <strong>cool down</strong> first: the oil is <span style="color: rgb(230, 0, 0);">hot</span>.</p>',
  '<ol><li>Close the valve<ul><li>turn it to the right</li></ul></li><li>Remove the filter</li></ol>',
  '<pre>\n\nOIL 5W-30\n  4.2 l\n</pre>',
  '<p class="ql-align-center">See the <a href="https://example.com" rel="noopener noreferrer" target="_blank">manual</a></p>',
  '<table><tbody><tr><th colspan="2">Parts</th></tr><tr><td>Filter</td><td>HU 718<br>or HU 719</td></tr></tbody></table>',
  '<hr>',
  '<p>Thank you</p>',
].join('');

export default function RichTextEditorSample() {
  // Typing in the HTML field hands each half-finished state of the markup to both the editor and
  // the display.
  const [step, setStep] = useState(description);
  // The editor without pictures has its own text, apart from `step`.
  const [text, setText] = useState('');
  const [isOpen, setOpen] = useState(false);
  // The dialog's edits are already in `step` when it closes, so closing by the button or otherwise
  // keeps them.
  const close = () => setOpen(false);
  return (
    <>
      <RichTextEditor
        value={step}
        onChange={setStep}
        placeholder="Description of the step"
        modules={withPictures}
      />
      <h2>As others see it</h2>
      <StoredHtml html={step} />
      <h2>As it is stored</h2>
      <StyledTextField
        multiline
        fullWidth
        label="HTML"
        value={step}
        onChange={({ target }) => setStep(target.value)}
      />
      <h2>Without pictures</h2>
      <RichTextEditor value={text} onChange={setText} placeholder="Description" />
      <h2>In a dialog</h2>
      <DialogButton onClick={() => setOpen(true)}>Write a note</DialogButton>
      {isOpen && (
        <DialogWindow onClose={close}>
          <DialogFrame
            title="Note"
            onClose={close}
            actions={
              <DialogButton variant="contained" onClick={close}>
                Save
              </DialogButton>
            }
          >
            <RichTextEditor value={step} onChange={setStep} placeholder="Text of the note" />
          </DialogFrame>
        </DialogWindow>
      )}
    </>
  );
}
