declare module 'document-texts' {
  type Label =
    | `pdfExport.${'title' | `field.${'date' | 'instruction' | 'name'}` | `table.${'no' | 'step' | 'yes'}`}`
    | `training.run.checklist.${'endTraining' | 'minPassRate' | 'scoreAchieved' | 'startTraining'}`;

  /** By language. */
  const texts: Record<string, Record<Label, string>>;
  export default texts;
}
