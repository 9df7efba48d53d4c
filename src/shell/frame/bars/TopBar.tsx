import type { ReactNode } from 'react';

import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { Claim } from './Claim.tsx';

import './topBar.css';

/** The bar is gone during calls. Its pictures stay in memory, so that they show again even without the server. */
const logo = Object.entries({
  'logo-icon': 'assets/images/app_icon.svg',
  'logo-light': 'assets/images/app_logo.svg',
  'logo-dark': 'assets/images/app_logo_light.svg',
}).map(([name, src]) => ({ name, picture: Object.assign(new Image(), { src }) }));

interface TopBarProps {
  /** On a page without navigation the logo leads nowhere. */
  isDisabled?: boolean;
  /** The buttons at its right side. */
  children?: ReactNode;
}

/** The logo leads to the start page. */
export function TopBar({ isDisabled = false, children }: TopBarProps) {
  const { broadcasts, panels, platform, router, storage } = useShell();
  const t = useTexts();
  const startPage = t('feature.title.dashboard');

  const openDashboard = () => {
    broadcasts.send('availabilty:directive:close');
    panels.close();
    void router.go(storage.features.state.default.all);
  };
  return (
    <header id="shell-toolbar">
      <button
        type="button"
        className="logo"
        disabled={isDisabled}
        // The HMT-1 hears a button's name: there it's the words that are shown.
        aria-label={platform.hmt1 ? startPage : `${storage.app.name}: ${startPage}`}
        onClick={openDashboard}
        vuzix-focus="true"
      >
        {logo.map(({ name, picture }) => (
          <img key={name} className={name} src={picture.src} alt="" />
        ))}
        {platform.hmt1 && <span>{startPage}</span>}
      </button>
      {storage.app.claim && <Claim />}
      {storage.data.developmentMode && <span className="debug-marker">DEBUG</span>}
      <span className="toolbar-space" />
      {children}
    </header>
  );
}
