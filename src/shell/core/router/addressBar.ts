import type { AddressBar } from './router.ts';

const FRAGMENT = '#!';

/** Real paths in the browser; in the phone apps, whose page is a file, the part after "#!". */
export function createAddressBar(isInFragment: boolean): AddressBar {
  return {
    read() {
      if (!isInFragment) return location.pathname + location.search;
      return location.hash.startsWith(FRAGMENT) ? location.hash.slice(FRAGMENT.length) : '/';
    },
    write(url, how) {
      const target = isInFragment ? FRAGMENT + url : url;
      if (how === 'push') history.pushState(null, '', target);
      else history.replaceState(null, '', target);
      dispatchEvent(new Event('locationchange'));
    },
    onMove: (tell) => addEventListener('popstate', tell),
  };
}
