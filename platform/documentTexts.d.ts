declare module 'document-texts' {
  type CallLabel =
    | `tab.information.text.${'description' | 'duration' | 'endDate' | 'location' | 'startDate' | 'tags'}`
    | `tab.${'media.text.images' | 'text.chat' | 'text.participants'}`
    | `text.${'noCall' | 'owner' | 'sharedForTeam' | 'shortDescription' | 'solved' | 'title' | 'titlePlaceholder'}`;

  export type Label =
    | `dialog.callhistory.${CallLabel}`
    | 'directive.chat.messages'
    | `feature.title.${'call_history' | 'conference'}`
    | `pdfExport.${'title' | `field.${'date' | 'instruction' | 'name'}` | `table.${'no' | 'step' | 'yes'}`}`
    | `views.notification.service.forwardingEnded${'Text' | 'Title'}`
    | `training.run.checklist.${'endTraining' | 'minPassRate' | 'scoreAchieved' | 'startTraining'}`;

  /** The labels of documents, by language. */
  const texts: Record<string, Record<Label, string>>;
  export default texts;
}
