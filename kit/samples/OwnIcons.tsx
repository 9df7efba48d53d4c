/*
 * Draws the product's own icon components in a grid, each at two sizes with its name below. The
 * names come from the keys of one object, so an icon added there appears without further work.
 */
import { ArIcon } from '../../src/ui/icons/ArIcon.tsx';
import { ArOffIcon } from '../../src/ui/icons/ArOffIcon.tsx';
import { CadViewerIconSvg } from '../../src/ui/icons/CadViewerIconSvg.tsx';
import * as callIcons from '../../src/ui/icons/callIcons.tsx';
import { CameraIcon } from '../../src/ui/icons/CameraIcon.tsx';
import { ChatIcon } from '../../src/ui/icons/ChatIcon.tsx';
import { HandIcon } from '../../src/ui/icons/HandIcon.tsx';
import { HandOffIcon } from '../../src/ui/icons/HandOffIcon.tsx';
import { ParticipantErrorIcon } from '../../src/ui/icons/ParticipantErrorIcon.tsx';
import { RemoteServiceIcon } from '../../src/ui/icons/RemoteServiceIcon.tsx';
import { SnapshotIcon } from '../../src/ui/icons/SnapshotIcon.tsx';
import { WidgetsIcon } from '../../src/ui/icons/WidgetsIcon.tsx';

/**
 * The spread takes in each export of `callIcons`, so that module may export nothing but icon
 * components. A key there that equals one above would replace it.
 */
const icons = {
  CadViewerIconSvg,
  HandIcon,
  HandOffIcon,
  CameraIcon,
  SnapshotIcon,
  ArIcon,
  ArOffIcon,
  ChatIcon,
  RemoteServiceIcon,
  WidgetsIcon,
  ParticipantErrorIcon,
  ...callIcons,
};

/**
 * `Drawing` needs its capital letter, since JSX takes a lower-case tag for an HTML element. Both
 * sizes use the same 24-unit box, so the larger is the same drawing scaled by four.
 */
export default function OwnIconsSample() {
  return (
    <ul style={{ display: 'flex', flexWrap: 'wrap', gap: 24, padding: 0, listStyle: 'none' }}>
      {Object.entries(icons).map(([name, Drawing]) => (
        <li key={name} style={{ width: 152, textAlign: 'center' }}>
          <Drawing viewBox="0 0 24 24" width={24} height={24} fill="currentColor" aria-hidden />
          <Drawing viewBox="0 0 24 24" width={96} height={96} fill="currentColor" aria-hidden />
          <div>{name}</div>
        </li>
      ))}
    </ul>
  );
}
