/** What a step or a section can hold. */
export const FILE_TYPES = [
  ...['jpeg', 'jpg', 'png', 'gif'].map((kind) => `image/${kind}`),
  ...['mp4', 'm4v', 'avi', 'mov', 'webm', 'ogg', '3gpp', 'quicktime'].map((kind) => `video/${kind}`),
  'document/pdf',
  'application/pdf',
];
