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
  watchMicrophonePermission,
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
  const [hasMicrophone, setHasMicrophone] = useState(true);
  const pending = useRef<() => void>(undefined);

  useEffect(() => {
    const read = () => void readPermissionSnapshot().then(setSnapshot);
    read();
    return watchMicrophonePermission(read);
  }, []);

  async function refresh(): Promise<PermissionSnapshot> {
    const read = await readPermissionSnapshot();
    setSnapshot(read);
    return read;
  }

  async function ask(request: () => Promise<PermissionSnapshot>): Promise<PermissionSnapshot> {
    setBusy(true);
    try {
      setHasMicrophone(true);
      const answer = await request().catch((failure: unknown) => {
        setHasMicrophone((failure as Error | undefined)?.name !== 'NotFoundError');
        return readPermissionSnapshot();
      });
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
    /** False once one was looked for in vain. */
    hasMicrophone,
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
    /** At once, unless the guide has to come first. It comes again where the microphone is refused, and says what to do. */
    beforeFirstRecording(action: () => void, { needsMicrophone = true } = {}) {
      const isRefused = snapshot?.platform === 'web' && snapshot.microphone === 'denied';
      const isSeen = readStored(seenKey) === '1' && !(needsMicrophone && isRefused);
      if (userId === undefined || isSeen) {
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
