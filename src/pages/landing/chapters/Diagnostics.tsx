import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuthStore } from '../../../core/auth/authStore';
import { appVersion, displayedApiBaseUrl } from '../../../core/config/accessors';
import { useToast } from '../../../core/ui/toast';
import { copyToClipboard } from '../../../core/util/clipboard';

/** What support asks for. */
export function Diagnostics() {
  const { t } = useTranslation();
  const showToast = useToast();
  const user = useAuthStore((state) => state.user);
  const [copied, setCopied] = useState(false);

  async function copy() {
    const lines = [
      `Parlevo Web ${appVersion()}`,
      `API: ${displayedApiBaseUrl()}`,
      `Account: ${user?.username ?? '-'} (#${user?.id ?? '-'})`,
      `UA: ${navigator.userAgent}`,
    ];
    try {
      await copyToClipboard(lines.join('\n'));
    } catch {
      // It stands there to be read.
      return;
    }
    setCopied(true);
    showToast(t('userMenu.aboutCopied'), 'success');
  }

  return (
    <details className="pv-promo-diagnostics">
      <summary>{t('info.diagTitle')}</summary>
      <p>{[appVersion(), displayedApiBaseUrl(), user?.username ?? '—'].join(' · ')}</p>
      <button type="button" onClick={() => void copy()}>
        {t(copied ? 'userMenu.aboutCopied' : 'userMenu.aboutCopy')}
      </button>
    </details>
  );
}
