import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { applyAppUpdate, checkWebBundleUpdate, type WebBundleUpdate } from '../../core/platform/webBundle';
import { Button } from '../../core/ui/Button';
import { useRecorderActivity } from '../shell/useRecorderActivity';
import { UpdateBanner } from './UpdateBanner';
import { useDismissal } from './useDismissal';
import { useOncePerPageLoad } from './useOncePerPageLoad';

/** The Android shell has a newer client ready. Switching loads the page anew, so it waits for a recording to be saved. */
export function WebBundleUpdateBanner() {
  const { t } = useTranslation();
  const update = useOncePerPageLoad(checkWebBundleUpdate);
  const [dismissed, dismiss] = useDismissal('parlevo.webbundle_dismissed');
  const [applying, setApplying] = useState(false);
  const { busy } = useRecorderActivity();
  if (!update || update.version === dismissed || busy) return null;

  async function apply(ready: WebBundleUpdate) {
    setApplying(true);
    const switched = await applyAppUpdate(ready);
    // Once switched, the button stays as it is until the shell replaces the page.
    if (!switched) setApplying(false);
  }

  return (
    <UpdateBanner
      text={t('update.bundleReady', { version: update.version })}
      onDismiss={() => dismiss(update.version)}
      action={
        <Button size="sm" disabled={applying} onClick={() => void apply(update)}>
          {t('update.bundleApply')}
        </Button>
      }
    />
  );
}
