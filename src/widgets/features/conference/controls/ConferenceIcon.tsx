import { createElement, type CSSProperties } from 'react';

import { useService } from '../../../app/useWidgets.ts';
import { createColorService } from './colorService.ts';
import { useDrawing } from './useDrawing.ts';

import '../../../../ui/icons/icon.css';
import './controls.css';

/** Each picture's file, and the symbol of the icon font that stands in for it. */
const pictures = new Map<string, [file: string, symbol: string]>([
  ['hand-raised', ['Pan.svg', 'pan_tool']],
  ['hand-lowered', ['PanOff.svg', 'do_not_touch']],
  ['no-signal', ['NoSignal.svg', 'wifi_off']],
  ['claim', ['Camera.svg', 'video_camera_front']],
  ['videocam', ['Videocam.svg', 'videocam']],
  ['snapshot', ['Snapshot.svg', 'photo_camera']],
  ['camera_unavailable', ['CameraUnavailable.svg', 'no_photography']],
  ['ar', ['Ar.svg', 'view_in_ar']],
  ['ar_disabled', ['ArOff.svg', 'layers_clear']],
  ['menu', ['Menu.svg', 'menu']],
  ['chat', ['Chat.svg', 'chat']],
  ['screen_share', ['ScreenShare.svg', 'screen_share']],
  ['stop_screen_share', ['StopScreenShare.svg', 'stop_screen_share']],
  ['mic', ['Mic.svg', 'mic']],
  ['mic_off', ['MicOff.svg', 'mic_off']],
  ['people', ['Group.svg', 'group']],
  ['assignment', ['Assignment.svg', 'assignment']],
  ['notifications', ['Notifications.svg', 'notifications']],
  ['group_add', ['GroupAdd.svg', 'group_add']],
]);

const colors = {
  yellow: '#fdca40',
  black: '#000',
  grey: '#808080',
  white: '#fff',
  currentColor: 'currentColor',
};

export type IconColor = keyof typeof colors | 'primary';

interface ConferenceIconProps {
  /** A picture's name, or a symbol of the icon font. */
  value: string;
  color?: IconColor;
  backgroundColor?: string;
  className?: string;
  style?: CSSProperties;
}

/** An icon is always decoration: the control or the text around it carries the name. */
export function ConferenceIcon({
  value,
  color,
  backgroundColor,
  className = '',
  style,
}: ConferenceIconProps) {
  const colorService = useService(createColorService);
  const [file, symbol = value] = pictures.get(value) ?? [];
  const drawing = useDrawing(file);
  const look = {
    'aria-hidden': true,
    style: {
      color: color === 'primary' ? colorService.primary : color && colors[color],
      backgroundColor,
      ...style,
    },
  };

  if (drawing === null) {
    return (
      <i {...look} className={`material-icons ${className}`} translate="no">
        {symbol}
      </i>
    );
  }
  return createElement(drawing ?? 'svg', {
    ...look,
    className: `custom-icon ${className}`,
    viewBox: '0 0 24 24',
  });
}
