import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import type { ReactNode } from 'react';

import { DialogButton } from './DialogButton.tsx';

export interface QuestionProps {
  title: ReactNode;
  content: ReactNode;
  agreeText: string;
  onAgree(): void;
  /** Without it there is one answer only. */
  disagreeText?: string;
  onDisagree?(): void;
}

/** What stands inside a dialog that tells or asks something: title, text and the answers. */
export function Question({ title, content, agreeText, onAgree, disagreeText, onDisagree }: QuestionProps) {
  return (
    <>
      <DialogTitle sx={{ overflowWrap: 'anywhere', maxHeight: 300, overflowY: 'auto', flexShrink: 0 }}>
        {title}
      </DialogTitle>
      <DialogContent>
        <DialogContentText component="div" color="textPrimary" sx={{ overflowWrap: 'break-word' }}>
          {content}
        </DialogContentText>
      </DialogContent>
      <DialogActions sx={{ padding: 2, gap: 1, flexWrap: 'wrap' }} disableSpacing>
        {onDisagree && (
          <DialogButton variant="outlined" onClick={() => onDisagree()}>
            {disagreeText}
          </DialogButton>
        )}
        <DialogButton variant="contained" onClick={() => onAgree()} autoFocus={!onDisagree}>
          {agreeText}
        </DialogButton>
      </DialogActions>
    </>
  );
}
