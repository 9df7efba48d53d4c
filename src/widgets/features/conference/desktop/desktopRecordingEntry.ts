import { hasCaptureSources } from '../../../../media/desktopHost.ts';
import type { ToolbarEntry } from '../toolbar/toolbarEntry.ts';
import { createRecordingController } from './recordingController.ts';

export const desktopRecordingEntry: ToolbarEntry = {
  id: 'desktopRecording',
  look({ platformService, service }) {
    if (!platformService.isDesktopHost() || !hasCaptureSources()) return undefined;
    const status = service(createRecordingController).status.get();
    if (status === 'recording') return { icon: 'stop', text: 'conference.additional-buttons.stop-recording' };
    return {
      icon: 'radio_button_checked',
      text: 'conference.additional-buttons.record-window',
      skill: 'record',
      inProgress: status !== 'idle',
    };
  },
  press({ service }) {
    const { status, record, saveRecord } = service(createRecordingController);
    return status.get() === 'recording' ? saveRecord() : record();
  },
  follows: ({ service }) => [service(createRecordingController).status],
};
