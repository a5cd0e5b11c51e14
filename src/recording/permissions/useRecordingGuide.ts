// Before somebody's first recording on a platform: which permissions it needs, and what happens in the background.
import { useEffect, useRef, useState } from 'react';
import type { ParseKeys } from 'i18next';
import { readStored, writeStored } from '../../core/util/storage';
import {
  openSystemPermissionSettings,
  readPermissionSnapshot,
  recordingGuidePlatform,
  requestMicrophonePermission,
  requestNotificationPermission,
  type PermissionSnapshot,
  type RecordingPlatform,
} from './permissionSnapshot';

/** Raised when the guide says something that everybody should see again. */
const guideVersion = 1;

export type RecordingGuide = ReturnType<typeof useRecordingGuide>;

export function recordingGuideNoticeKey(platform: RecordingPlatform): ParseKeys {
  return `record.guide.${platform}.notice`;
}

export function useRecordingGuide(userId: number | undefined) {
  const [open, setOpen] = useState(false);
  const [busy, setBusy] = useState(false);
  const [snapshot, setSnapshot] = useState<PermissionSnapshot | null>(null);
  const pending = useRef<() => void>(undefined);

  useEffect(() => void readPermissionSnapshot().then(setSnapshot), []);

  async function refresh(): Promise<PermissionSnapshot> {
    const read = await readPermissionSnapshot();
    setSnapshot(read);
    return read;
  }

  async function ask(request: () => Promise<PermissionSnapshot>): Promise<PermissionSnapshot> {
    setBusy(true);
    try {
      const answer = await request().catch(readPermissionSnapshot);
      setSnapshot(answer);
      return answer;
    } finally {
      setBusy(false);
    }
  }

  function show(): void {
    void refresh();
    setOpen(true);
  }

  const seenKey = `parlevo.recording_guide.${guideVersion}.${recordingGuidePlatform()}.${userId}`;
  return {
    open,
    busy,
    snapshot,
    refresh,
    show,
    close() {
      pending.current = undefined;
      setOpen(false);
    },
    /** Never shown again to this user here; what he wanted to do goes on. */
    complete() {
      if (userId !== undefined) writeStored(seenKey, '1');
      setOpen(false);
      const action = pending.current;
      pending.current = undefined;
      action?.();
    },
    /** At once, unless the guide has to come first. */
    beforeFirstRecording(action: () => void) {
      if (userId === undefined || readStored(seenKey) === '1') {
        action();
        return;
      }
      pending.current = action;
      show();
    },
    requestMicrophone: () => ask(requestMicrophonePermission),
    requestNotifications: () => ask(requestNotificationPermission),
    openSettings: openSystemPermissionSettings,
  };
}
