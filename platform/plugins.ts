import type { Plugin } from './core/plugin.ts';
import account from './features/account/plugin.ts';
import announcements from './features/announcements/plugin.ts';
import ar from './features/ar/plugin.ts';
import cad from './features/cad/plugin.ts';
import calls from './features/calls/plugin.ts';
import chat from './features/chat/plugin.ts';
import connection from './features/connection/plugin.ts';
import connectiontest from './features/connectiontest/plugin.ts';
import contacts from './features/contacts/plugin.ts';
import content from './features/content/plugin.ts';
import directory from './features/directory/plugin.ts';
import files from './features/files/plugin.ts';
import hooks from './features/hooks/plugin.ts';
import instructions from './features/instructions/plugin.ts';
import masterdata from './features/masterdata/plugin.ts';
import monitoring from './features/monitoring/plugin.ts';
import notifications from './features/notifications/plugin.ts';
import products from './features/products/plugin.ts';
import recordings from './features/recordings/plugin.ts';
import records from './features/records/plugin.ts';
import reports from './features/reports/plugin.ts';
import scheduling from './features/scheduling/plugin.ts';
import signOnProviders from './features/signOnProviders/plugin.ts';
import snapshots from './features/snapshots/plugin.ts';
import training from './features/training/plugin.ts';
import userImport from './features/userImport/plugin.ts';
import viewers from './features/viewers/plugin.ts';

/** The order counts: the first route that fits answers, and demo data may build on what stands above. */
export const PLUGINS: Plugin[] = [
  account,
  signOnProviders,
  userImport,
  directory,
  notifications,
  announcements,
  content,
  contacts,
  masterdata,
  connection,
  connectiontest,
  calls,
  hooks,
  ar,
  scheduling,
  files,
  records,
  monitoring,
  recordings,
  snapshots,
  viewers,
  cad,
  chat,
  instructions,
  products,
  training,
  reports,
];
