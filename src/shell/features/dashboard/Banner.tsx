/*
 * Draws the banner that the build's settings describe, where colours, image, texts and the close
 * button are each optional. Closing it writes to storage for later visits and to local state for
 * the page on screen.
 */
import { useState } from 'react';

import { IconButton } from '../../../ui/icons/IconButton.tsx';
import type { BuildProfile } from '../../core/buildProfile.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './banner.css';

/** "16:9" as the styles write it; anything else leaves the height to the content. */
const ratioOf = (aspect = ''): string | undefined =>
  /^\d+:\d+$/.test(aspect) ? aspect.replace(':', ' / ') : undefined;

/** What a build says above the tiles of its start page. Closed once, it stays away. */
export default function Banner() {
  const { platform, storage } = useShell();
  const t = useTexts();
  // Only a stored false counts as closed, so a person with nothing stored yet sees the banner.
  const [isClosed, setClosed] = useState(storage.data.banner === false);
  // Stands below the hooks, since React needs them called in the same order on each render.
  if (isClosed || platform.vuzix) return null;

  const { aspect, background, closable, subTitle, title }: Partial<BuildProfile['banner']> =
    storage.app.banner ?? {};
  const close = () => {
    storage.set('banner', false);
    setClosed(true);
  };
  // JSON.stringify quotes the image address, so a space or bracket in it doesn't break the
  // `url()`. Empty colours become undefined and leave the style to the CSS.
  return (
    <section className="banner" style={{ aspectRatio: ratioOf(aspect) }}>
      <div
        className="banner-background"
        style={{
          backgroundColor: background?.color || undefined,
          backgroundImage: background?.image ? `url(${JSON.stringify(background.image)})` : undefined,
        }}
      />
      {title?.text && <h2 style={{ color: title.color || undefined }}>{t(title.text)}</h2>}
      {subTitle?.text && <p style={{ color: subTitle.color || undefined }}>{t(subTitle.text)}</p>}
      {closable && <IconButton icon="navigation:close" label={t('general.button.close')} onClick={close} />}
    </section>
  );
}
