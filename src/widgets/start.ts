/** The widgets app starts here: the screens that the shell shows in its frame. A feature adds a folder, and no line here. */
import './app/screen/styles.css';
import { equipOlderBrowsers } from '../shared/olderBrowsers.ts';
import { countPressOnce } from '../ui/countPressOnce.ts';
import { takeAllDigits } from '../ui/inputs/takeAllDigits.ts';
import { preloadScreen } from './app/addresses/routes.ts';
import { gather, type Plugin } from './app/plugin.ts';
import { draw } from './app/screen/App.tsx';
import { startOfflineCache } from './app/server/offlineCache.ts';
import { createWidgets } from './app/widgets.ts';

equipOlderBrowsers();
countPressOnce(document);
takeAllDigits(document);

const plugins = import.meta.glob<Plugin>('./features/*/plugin.ts', { eager: true, import: 'default' });
const { routes, atStart, slices } = gather(Object.values(plugins));

const widgets = createWidgets(slices);
preloadScreen(routes, widgets.router.path.get());
for (const create of atStart) widgets.service(create);

widgets.vuzixFocusNavigator.start();
startOfflineCache(widgets.platformService, widgets.createLogger('Offline Cache'));
draw(widgets, routes, document.querySelector('.react-root')!);
