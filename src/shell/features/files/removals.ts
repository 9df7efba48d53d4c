const ownFile = {
  text: 'dialog.filemanager.deleteFile.textContent',
  button: 'general.button.delete',
  request: 'DELETE /api/files/:id',
  result: 'deleted',
  failure: '### could not delete own file',
} as const;

/** The ways to be rid of a file. */
export const REMOVALS = {
  ownFile,
  ownModel: { ...ownFile, request: 'DELETE /api/cadModels/:id' },
  sharedFile: {
    text: 'dialog.filemanager.deleteFile.text.areYouSureToRemoveShare',
    button: 'dialog.filemanager.preview.ariaLabel.removeShare',
    request: 'DELETE /api/files/sharedFile/:id',
    result: undefined,
    failure: '### could not remove file from shares',
  },
  referencedInCallFile: {
    text: 'dialog.filemanager.deleteFile.text.areYouSureToRemoveFromCall',
    button: 'dialog.filemanager.deleteFile.button.deleteReference',
    request: 'DELETE /api/files/referencedFile/:id',
    result: 'dereferenced',
    failure: '### could not remove file from its call',
  },
} as const;

export type Removal = keyof typeof REMOVALS;

export type DeleteResult = (typeof REMOVALS)[Removal]['result'];
