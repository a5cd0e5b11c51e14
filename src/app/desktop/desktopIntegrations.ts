// Inside the desktop shell: tells it who is signed in and whether something is being recorded, and does what its tray, its
// floating window and its quitting ask for. What the shell doesn't offer is left out.
import { currentOwnerId, useAuthStore } from '../../core/auth/authStore';
import { lifecycleBridge, trayBridge, type Unsubscribe } from '../../core/platform/desktopBridge';
import { routes } from '../../core/routes';
import { useUploadQueueStore } from '../../recording/queue/uploadQueueStore';
import { useRecorderStore } from '../../recording/recorder/recorderStore';
import { mirrorTranscriptWindow, type FollowPath } from '../../recording/recorder/transcriptWindow';

/** The little of the router that is needed here. */
interface RouterFacade {
  navigate(path: string): void;
  subscribe: FollowPath;
}

export function installDesktopIntegrations(router: RouterFacade): Unsubscribe {
  const disposers = [
    syncDesktopAuthLifecycle(),
    syncDesktopTray(router),
    handleDesktopPrepareQuit(),
    mirrorTranscriptWindow(router.subscribe),
  ];
  return () => disposers.forEach((dispose) => dispose());
}

const nothing = () => undefined;

/** A user who comes back finds his recordings queued for upload. */
function syncDesktopAuthLifecycle(): Unsubscribe {
  const lifecycle = lifecycleBridge();
  if (!lifecycle) return nothing;
  let toldAuthed: boolean | undefined;
  let hydratedOwner: string | undefined;
  return now(useAuthStore, ({ authed }) => {
    if (authed !== toldAuthed) lifecycle.setAuthenticated((toldAuthed = authed));
    const owner = currentOwnerId() ?? undefined;
    if (owner && owner !== hydratedOwner) void useUploadQueueStore.getState().hydrate(owner).catch(nothing);
    if (owner || !authed) hydratedOwner = owner;
  });
}

function syncDesktopTray({ navigate }: RouterFacade): Unsubscribe {
  const tray = trayBridge();
  if (!tray) return nothing;
  let toldActive: boolean | undefined;
  const stopWatching = now(useRecorderStore, ({ recording, starting }) => {
    const active = recording || starting;
    if (active !== toldActive) tray.updateRecordingState({ active: (toldActive = active) });
  });
  const stopListening = tray.onStartRecording(() => {
    navigate(routes.record);
    // Signed out, this leads to the sign-in page.
    if (useAuthStore.getState().authed) void useRecorderStore.getState().startRecording();
  });
  return () => {
    stopWatching();
    stopListening();
  };
}

function handleDesktopPrepareQuit(): Unsubscribe {
  const lifecycle = lifecycleBridge();
  if (!lifecycle) return nothing;
  return lifecycle.onPrepareQuit(async () => {
    await waitForRecorderIdle();
    lifecycle.recordingSafeToQuit();
  });
}

/** Stops a running recording, also one that is only starting, and waits until it is saved. */
function waitForRecorderIdle(): Promise<void> {
  return new Promise((resolve) => {
    let done = false;
    const stopWatching = now(useRecorderStore, ({ recording, starting, stopping, saving, stopRecording }) => {
      if (done) return;
      if (recording && !stopping) stopRecording();
      if (recording || starting || stopping || saving) return;
      done = true;
      resolve();
      // Not there yet when the recorder was idle from the start.
      queueMicrotask(() => stopWatching());
    });
  });
}

/** Looks at once, and after every change. */
function now<State>(
  store: { getState(): State; subscribe(listener: (state: State) => void): Unsubscribe },
  look: (state: State) => void,
): Unsubscribe {
  const unsubscribe = store.subscribe(look);
  look(store.getState());
  return unsubscribe;
}
