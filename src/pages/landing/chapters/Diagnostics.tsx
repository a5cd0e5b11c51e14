import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuthStore } from '../../../core/auth/authStore';
import { appVersion, displayedApiBaseUrl } from '../../../core/config/accessors';
import { useCopyText } from '../../../core/ui/useCopyText';

/** What support asks for. */
export function Diagnostics() {
  const { t } = useTranslation();
  const copyText = useCopyText({ copied: t('userMenu.aboutCopied') });
  const user = useAuthStore((state) => state.user);
  const [copied, setCopied] = useState(false);

  async function copy() {
    const lines = [
      `Parlevo Web ${appVersion()}`,
      `API: ${displayedApiBaseUrl()}`,
      `Account: ${user?.username ?? '-'} (#${user?.id ?? '-'})`,
      `UA: ${navigator.userAgent}`,
    ];
    if (await copyText(lines.join('\n'))) setCopied(true);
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
