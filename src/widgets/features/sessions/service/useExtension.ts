import { useState } from 'react';

import { useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { firstExpanded, parseInvitation, withInvitation, type Field } from './provideRules.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';

export type Section = 'callinformation' | 'invitations';

export type Extension = ReturnType<typeof useExtension>;

/** What stands open below number and password, and what is typed there but not yet confirmed. */
export function useExtension() {
  const { dispatch } = useWidgets().widgetsStore;
  const config = useWidgetsState(({ settings }) => settings.remoteService);
  const { callInformation, invitations, pending } = useWidgetsState(remoteServiceSlice.of);
  const { tag: pendingTag, invitation: pendingInvitation } = pending;
  const setPending = remoteServiceSlice.sender(dispatch)('REMOTE_SERVICE/SET_PENDING');
  const setPendingTag = (tag: string) => setPending({ tag });
  const setPendingInvitation = (invitation: string) => setPending({ invitation });
  // Until somebody presses, it follows what is required and what a link brings.
  const [chosen, setChosen] = useState<{ section: Section | null; expanded: Field[]; opened?: Field }>();
  const expanded = chosen?.expanded ?? firstExpanded(config, callInformation);
  const section = chosen ? chosen.section : expanded.length > 0 ? 'callinformation' : null;

  return {
    config,
    section,
    expanded,
    /** The person has opened the field, or was told that it is missing, and wants to see it. */
    opened: chosen?.opened,
    pendingTag,
    setPendingTag,
    pendingInvitation,
    setPendingInvitation,
    toggleSection: (pressed: Section) =>
      setChosen({ section: pressed === section ? null : pressed, expanded }),
    expand(field: Field, isOpen = true) {
      const others = expanded.filter((other) => other !== field);
      setChosen({
        section: 'callinformation',
        expanded: isOpen ? [...others, field] : others,
        opened: field,
      });
    },

    /** Takes over what was typed and not confirmed. False when that is a text which invites nobody. */
    commitPendingEntries(): boolean {
      const { action } = remoteServiceSlice;
      const { tags } = callInformation;
      const tag = pendingTag.trim();
      if (tag && !tags.includes(tag)) {
        dispatch(action('REMOTE_SERVICE/SET_CALL_IINFORMATION_TAGS', [...tags, tag]));
        setPendingTag('');
      }
      if (!pendingInvitation.trim()) return true;
      const invitation = parseInvitation(pendingInvitation, config);
      if (!invitation) {
        setChosen({ section: 'invitations', expanded });
        return false;
      }
      dispatch(action('REMOTE_SERVICE/SET_INVITATIONS', withInvitation(invitations, invitation)));
      setPendingInvitation('');
      return true;
    },
  };
}
