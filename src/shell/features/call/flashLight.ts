import type { Shell } from '../../core/shell.ts';
import { createRemoteSettings, type TorchStatus } from '../remoteSettings/remoteSettings.ts';

const LONGEST_SWITCH = 3000;

const NOTICES = {
  on: 'views.conference.notification.remoteFlashlightOn',
  off: 'views.conference.notification.remoteFlashlightOff',
};

/** The torch of the phone apps. The conference screen switches it, and reports whether it shines. */
function createFlashLight({ platform, sessionControl }: Shell) {
  const { live } = sessionControl;

  const follows = (isOn: boolean) =>
    new Promise<boolean>((resolve) => {
      const timer = setTimeout(end, LONGEST_SWITCH);
      const forget = live.watch(() => live.get().torch.isOn === isOn && end());
      function end() {
        clearTimeout(timer);
        forget();
        resolve(live.get().torch.isOn === isOn);
      }
    });

  return {
    isAvailable: () => platform.isPhoneApp && live.get().torch.isAvailable,
    getFlashLightStatus: (): TorchStatus => (live.get().torch.isOn ? 'on' : 'off'),
    /** True when it was switched. */
    toggle(): Promise<boolean> {
      const isOn = !live.get().torch.isOn;
      const switched = follows(isOn);
      sessionControl.switchTorch(isOn);
      return switched;
    },
  };
}

/** The sender tells the others of the torch, and switches it for them. */
export function shareTorch(shell: Shell, signal: AbortSignal): void {
  const { broadcasts, callControl, facingMode, host, logger, sessionControl, toast } = shell;
  const remoteSettings = shell.service(createRemoteSettings);
  const flashLight = createFlashLight(shell);
  const on: typeof broadcasts.on = (name, listener) => broadcasts.on(name, listener, { signal });
  const isSender = () => callControl.getRole() === 'sender';
  const look = () => `${flashLight.isAvailable()} ${flashLight.getFlashLightStatus()}`;
  let known = look();

  function report() {
    if (!isSender()) return;
    remoteSettings.sendRemoteFlashlightInformation(
      flashLight.isAvailable(),
      flashLight.getFlashLightStatus(),
    );
  }

  on('callControl:receiverVideoConnected', report);
  on('callControl:userJoined', report);
  on('callControl:userReconnected', report);
  on('callControl:MESSAGE:conference', ({ body }) => body === 'multipointPartnerJoined' && report());
  on('remoteSettings:remoteFlashlightToggle', async () => {
    if (!isSender()) return;
    const mayShine = flashLight.isAvailable() && !callControl.isVideoMuted() && !facingMode.isFrontFacing();
    if (!mayShine || !(await flashLight.toggle()))
      return remoteSettings.sendRemoteFlashlightToggleStatus(false);
    const status = flashLight.getFlashLightStatus();
    toast.show({ text: NOTICES[status] });
    remoteSettings.sendRemoteFlashlightToggleStatus(true, status);
  });
  on('remoteSettings:remoteFlashlightToggleStatus', ({ toggleSuccessful, status }) => {
    if (isSender()) return;
    const switched = status === 'on' ? NOTICES.on : NOTICES.off;
    toast.show({
      text: toggleSuccessful ? switched : 'views.conference.notification.remoteFlashlightNotAvailable',
    });
  });

  const forget = sessionControl.live.watch(() => {
    if (known === look() || !callControl.getCallID()) return;
    known = look();
    report();
  });
  signal.addEventListener('abort', () => {
    forget();
    host.switchTorch?.(false).catch(logger.error);
  });
}
