import type { ReactNode } from 'react';

import './genericCard.css';

interface GenericCardProps {
  avatar?: ReactNode;
  title?: string;
  subheader?: string;
  headerActions?: ReactNode;
  /** Address of the picture. */
  image?: string;
  content?: ReactNode;
  footerActions?: ReactNode;
  /** In px, or "default"; without it the container decides. */
  width?: number | string;
  height?: number | string;
}

function sizeOf(size: number | string | undefined, usual: number): number | undefined {
  if (size === 'default') return usual;
  const pixels = size === undefined || size === '' ? NaN : Number(size);
  return Number.isNaN(pixels) ? undefined : pixels;
}

/**
 * A record in a grid: always the same places for its picture, words and actions. An installation's own styles know them
 * by these names.
 */
export function GenericCard({ width, height, image, ...parts }: GenericCardProps) {
  const { avatar, title, subheader, headerActions, content, footerActions } = parts;
  return (
    <article className="lunderby-card" style={{ width: sizeOf(width, 300), height: sizeOf(height, 450) }}>
      <header>
        {avatar}
        <div className="lunderby-card-header">
          <h2 className="lunderby-card-header-title">{title}</h2>
          <div className="lunderby-card-header-subheader">{subheader}</div>
        </div>
      </header>
      {headerActions}
      {image && <img className="lunderby-card-media" src={image} alt="" loading="lazy" />}
      {typeof content === 'string' ? <p className="lunderby-card-content-text">{content}</p> : content}
      {footerActions && <footer className="lunderby-card-actions">{footerActions}</footer>}
    </article>
  );
}
