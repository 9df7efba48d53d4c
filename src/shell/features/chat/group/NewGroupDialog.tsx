import { useState } from 'react';

import type { NewGroup } from '../../../../protocol/chat.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useService } from '../../../core/useShell.ts';
import { createChatActions } from '../chatActions.ts';
import type { Chat } from '../rules.ts';
import { GroupEditor, type Details } from './GroupEditor.tsx';

/** Ends when the server has the group, so that a failure loses nothing. */
export default function NewGroupDialog({
  locals,
  close,
  cancel,
}: DialogProps<{ localGroup: NewGroup }, Chat>) {
  const { getGroupChatWithPartners } = useService(createChatActions);
  const [details, setDetails] = useState<Details>(locals.localGroup);
  const { name = '', description = '', icon } = details;
  return (
    <GroupEditor
      localMode="create"
      group={details}
      onChange={(changes) => setDetails((now) => ({ ...now, ...changes }))}
      onSave={() =>
        getGroupChatWithPartners({ ...locals.localGroup, name, description, icon: icon ?? undefined }).then(
          close,
        )
      }
      onCancel={cancel}
    />
  );
}
