// Everything that the user can set up: his account, what the transcription should know, and how the client looks.
import { CalendarDays, ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { appVersion, displayedApiBaseUrl } from '../../../core/config/accessors';
import { inAppNavigationState } from '../../../core/conference/frame';
import { i18n } from '../../../core/language/i18n';
import { LangSelect } from '../../../core/language/LangSelect';
import { routes } from '../../../core/routes';
import { useToast } from '../../../core/ui/toast';
import { useSignOut } from '../../../recording/recorder/useSignOut';
import { AccountSection } from './AccountSection';
import { HotwordSettings } from './HotwordSettings';
import { RecordingFolderRow } from './RecordingFolderRow';
import { SettingsRow } from './SettingsRow';
import { SettingsSection } from './SettingsSection';
import { SkinSettings } from './SkinSettings';
import { VoiceprintSettings } from './VoiceprintSettings';
import './settings.css';

/**
 * Puts the sections in order and leaves loading and saving to them; the page itself only handles
 * the toast for the language and the signing out. Some parts decide on their own to draw nothing:
 * the folder row without a desktop bridge, the hotwords when the service answers 404 or 501. No
 * check for that is needed here, but nothing on the page may count on them being there.
 */
export function SettingsPage() {
  const { t } = useTranslation();
  // Used when a language was chosen. That toast takes its text from i18n.t, which looks it up in
  // the language in force at the moment of the call.
  const showToast = useToast();
  // The hook gives back an element besides the function. The page has to render it, as it does at
  // its foot, or what it holds would not appear after a press on the button.
  const [signOut, question] = useSignOut();
  return (
    <div className="pv-settings">
      <h1 className="pv-h1">{t('settings.title')}</h1>
      <AccountSection />
      <Link className="pv-card pv-settings__link" to={routes.conferences} state={inAppNavigationState}>
        <CalendarDays size={20} aria-hidden="true" />
        <span>
          <strong>{t('settings.conferences')}</strong>
          <span className="pv-settings__detail">{t('settings.conferencesHint')}</span>
        </span>
        <ChevronRight size={18} aria-hidden="true" />
      </Link>
      <VoiceprintSettings />
      <HotwordSettings />
      <SkinSettings />
      <SettingsSection title={t('settings.preferences')}>
        <div className="pv-settings__row">
          <span className="pv-settings__label">{t('settings.language')}</span>
          <LangSelect onChosen={() => showToast(i18n.t('common.saved'))} />
        </div>
        <RecordingFolderRow />
      </SettingsSection>
      <SettingsSection title={t('settings.about')}>
        <SettingsRow label={t('settings.version')} value={appVersion()} />
        <SettingsRow label={t('settings.apiAddress')} value={displayedApiBaseUrl()} monospace />
        <SettingsRow label="Parlevo" value={t('settings.tagline')} />
      </SettingsSection>
      <button type="button" className="pv-card pv-settings__sign-out" onClick={() => void signOut()}>
        {t('settings.logout')}
      </button>
      {question}
    </div>
  );
}
