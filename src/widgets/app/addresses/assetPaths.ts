/**
 * Pictures and sounds that lie beside the start page, whose base address they are found from.
 * An installation brings its own `custom` ones.
 */
export const assetPaths = {
  images: {
    layout: {
      fullscreen: 'static/assets/images/layout/Fullscreen.png',
      strip: 'static/assets/images/layout/Strip.png',
      compact: 'static/assets/images/layout/Compact.png',
      box: 'static/assets/images/layout/Box.png',
      probe: 'static/assets/images/layout/layout.svg',
    },
    custom: {
      thumbnail: 'static/assets/images/custom/thumb-blank.png',
      cardAvatar: 'static/assets/images/custom/custom-avatar.png',
      customLogo: 'static/assets/images/custom/custom-logo.svg',
      customSmartInstructionLogo: 'static/assets/images/custom/custom-smartinstruction.png',
      customBackgroundImage: 'static/assets/images/custom/custom-background.png',
      shortCutIcon: 'static/assets/images/custom/custom-logo-192.png',
    },
    misc: {
      folderIcon: 'static/assets/images/misc/folder_icon.png',
      loginBg: 'static/assets/images/misc/login-bg.jpg',
      pdf: 'static/assets/images/misc/pdf.png',
      cameraDisabled: 'static/assets/images/misc/no_video_cam_white.png',
    },
  },
  audio: {
    microphonAudioTest: 'static/assets/audio/mic-test-message.mp3',
  },
} as const;
