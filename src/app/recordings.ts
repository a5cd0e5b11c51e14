// What recordings do behind the pages: uploads that go on, moments that arrive, the desktop shell's buttons. Fetched when
// somebody is signed in, since the sign-in page needs none of it.
import { installRecovery } from '../recording/assets/recovery';
import { installMomentsStore } from '../recording/moments/momentsStore';
import { installUploadQueue } from '../recording/queue/uploadQueueStore';
import { installRecorder } from '../recording/recorder/recorderStore';
import { installSegmentedRecordings } from '../recording/segments/leftBehind';
import { installDesktopIntegrations } from './desktop/desktopIntegrations';
import type { appRouter } from './router/appRouter';

export function installRecordings(router: typeof appRouter): void {
  installMomentsStore();
  installRecorder();
  installSegmentedRecordings();
  installRecovery();
  installUploadQueue();
  installDesktopIntegrations({
    navigate: (path) => void router.navigate(path),
    subscribe(listener) {
      listener(router.state.location.pathname);
      return router.subscribe(({ location }) => listener(location.pathname));
    },
  });
}
