import { useTranslation } from 'react-i18next';
import type { AttachStatus } from '../../../recording/recorder/recorderStore';

export interface ConferenceLink {
  name: string;
  sessionTitle: string;
  /** Where the audience reads along. */
  publicPath: string;
  status: AttachStatus;
  error: string | null;
  retry: () => void;
}

/** The conference session that the recording goes to. */
export function ConferenceBox({ conference }: { conference: ConferenceLink }) {
  const { t } = useTranslation();
  const { status, error } = conference;
  const failed = status === 'failed' || status === 'taken';
  return (
    <section className="pv-live-conference">
      <span className="pv-kicker">{conference.name}</span>
      <span className="pv-live-conference__title">{conference.sessionTitle}</span>
      <span className={`pv-live-conference__state ${failed ? 'is-failed' : ''}`} role="status">
        {failed
          ? error || t('conference.record.attachFailed')
          : t(status === 'attached' ? 'conference.record.publicLive' : 'conference.record.connectingPublic')}
      </span>
      {status === 'failed' && (
        <button type="button" className="pv-text-action" onClick={conference.retry}>
          {t('common.retry')}
        </button>
      )}
      {status === 'attached' && (
        <a className="pv-text-action" href={conference.publicPath} target="_blank" rel="noreferrer">
          {t('conference.record.viewPublic')}
        </a>
      )}
    </section>
  );
}
