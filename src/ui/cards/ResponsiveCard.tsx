import Card, { type CardProps } from '@mui/material/Card';
import type { ReactNode } from 'react';

import { useWindowSize } from '../hooks/useWindowSize.ts';
import { CardPicture } from './CardPicture.tsx';

import './responsiveCard.css';

interface ResponsiveCardProps {
  title?: string;
  subheader?: string;
  content?: string;
  /** Address of the picture. */
  image?: string;
  headerAction?: ReactNode;
  startAction?: ReactNode;
  /** A row below the header of the compact card. */
  secondAction?: ReactNode;
  /** Styles of the compact card. */
  sx?: CardProps['sx'];
}

/**
 * An instruction or a training in a list; compact on narrow windows. An installation's own styles know its parts by
 * `card-` and the layout.
 */
export function ResponsiveCard({ image, secondAction, sx, ...parts }: ResponsiveCardProps) {
  const { title, subheader, content, headerAction, startAction } = parts;
  const isCompact = useWindowSize().width < 768;
  const layout = isCompact ? 'mobile' : 'desktop';
  const picture = <CardPicture className={`card-media-${layout}`} src={image} />;
  const header = (
    <header className="card-content">
      {isCompact && picture}
      <div className="card-titles">
        <h2 className="card-title">
          <span>{title}</span>
        </h2>
        <div className="card-subheader">{subheader}</div>
      </div>
      {headerAction}
    </header>
  );
  return (
    <Card
      component="article"
      elevation={6}
      className={`responsive-card card-${layout}`}
      sx={isCompact ? sx : undefined}
    >
      {header}
      {isCompact ? secondAction && <div className="card-second-row">{secondAction}</div> : picture}
      <div className={`card-content-wrapper-${layout}`}>
        <div className={`card-description-text-${layout}`}>{content}</div>
      </div>
      {startAction && <footer>{startAction}</footer>}
    </Card>
  );
}
