import type { Plugin } from '../../core/plugin.ts';
import { contentManagement } from './api.ts';
import { addAccountMails, addTemplates, enableHelp } from './demo.ts';
import { templateEditing } from './editing.ts';

export default {
  api: [contentManagement, templateEditing],
  demo: { templates: addTemplates, helpSystem: enableHelp, accountMails: addAccountMails },
} satisfies Plugin;
