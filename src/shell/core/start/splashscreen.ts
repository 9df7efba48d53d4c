import type { App } from '../app.ts';
import type { BuildProfile } from '../buildProfile.ts';
import type { Platform } from '../platform.ts';
import type { Storage } from '../storage/storage.ts';
import type { Texts } from '../texts/texts.ts';

import './splashscreen.css';

const FADE_TIME = 420;
const LONGEST_VIDEO = 30_000;

interface Needs {
  app: Pick<App, 'state'>;
  platform: Platform;
  storage: Pick<Storage, 'app' | 'states'>;
  texts: Pick<Texts, 't'>;
}

function isForHost(showOn: string[], { iOS, androidApp, vuzix, hmt1 }: Platform): boolean {
  const names = {
    ios: iOS,
    android: androidApp,
    web: !iOS && !androidApp,
    vuzix: vuzix && !hmt1,
    hmt1,
  };
  return !showOn.length || Object.entries(names).some(([name, isHere]) => isHere && showOn.includes(name));
}

/** The build's own greeting over the first page of a fresh start. */
export function showSplashscreen({ app, platform, storage, texts }: Needs): void {
  const { enabled, showOn, media, text, duration, fade } = storage.app.splashscreen;
  const isWanted = enabled && storage.states.freshStart && !app.state.lowPowerMode;
  if (!isWanted || !isForHost(showOn, platform)) return;

  const screen = document.createElement('div');
  screen.className = 'splashscreen';
  screen.addEventListener('contextmenu', (event) => event.preventDefault());

  const end = () => {
    screen.classList.toggle('fade-out', fade);
    setTimeout(() => screen.remove(), fade ? FADE_TIME : 0);
  };

  const picture = media.type === 'video' ? videoOf(media) : document.createElement('img');
  if (picture instanceof HTMLImageElement) picture.src = media.image.src;
  else if (!duration) picture.addEventListener('ended', end);

  const title = document.createElement('h1');
  title.textContent = texts.t(text.title.text);
  const subTitle = document.createElement('p');
  subTitle.textContent = texts.t(text.subTitle.text);
  screen.append(picture, title, subTitle);
  document.body.append(screen);
  setTimeout(end, duration || (media.type === 'video' ? LONGEST_VIDEO : 0));
}

function videoOf({ video: { src, loop, muted } }: BuildProfile['splashscreen']['media']): HTMLVideoElement {
  const video = document.createElement('video');
  Object.assign(video, { src, loop, muted, autoplay: true, playsInline: true });
  video.addEventListener(
    'canplaythrough',
    () => setTimeout(() => video.classList.add('is-visible'), FADE_TIME),
    { once: true },
  );
  return video;
}
