/*
 * Lets the user choose a skin and an appearance. A choice goes into the skin store first and so
 * takes effect without waiting for the network; then useKeepOnAccount sends it to the service, if
 * the service can keep it. The tiles join the skins built into the client with those in the
 * service's catalogue, and a skin known to one side only is marked or disabled.
 */
import { Check } from 'lucide-react';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { isSkinId } from '../../../core/ui/skinIds';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { useToast } from '../../../core/ui/toast';
import { useLoad } from '../../../core/ui/useLoad';
import { readThemes } from '../../../skins/accountLook';
import { getSkin, skinList } from '../../../skins/registry';
import { appearanceModes, useSkinStore } from '../../../skins/skinStore';
import { SettingsSection } from './SettingsSection';

/** A choice shows at once, and the account remembers it for other devices. */
export function SkinSettings() {
  const { t } = useTranslation();
  const { skinId, appearance, setSkin, setAppearance } = useSkinStore();
  const { value: catalogue, loading, error, reload } = useLoad('themes', readThemes);
  const keep = useKeepOnAccount();

  // Empty while the catalogue is missing, whether it is still loading or could not be read.
  const offerings = catalogue?.offerings.map(({ theme }) => theme) ?? [];
  // Until the list has come, the service is asked to keep what it may not know.
  const isOffered = (id: string) => loading || offerings.some(({ theme_id }) => theme_id === id);
  // Built-in skins come first, then offered ones the client cannot draw. With A and B built in and
  // B and C offered, A is marked as local only, B is plain, and C is shown but disabled. When no
  // catalogue came and the loading is over, the built-in skins are all marked.
  const entries = [
    ...skinList.map(({ id, labelKey, descKey }) => ({
      id,
      name: t(labelKey),
      hint: t(descKey),
      isLocalOnly: !isOffered(id),
    })),
    // Newer than this version of the client.
    ...offerings
      .filter(({ theme_id }) => !isSkinId(theme_id))
      .map(({ theme_id: id, name }) => ({ id, name, hint: t('skin.unimplemented'), isLocalOnly: false })),
  ];

  return (
    <SettingsSection title={t('skin.title')}>
      <p className="pv-muted">{t('skin.hint')}</p>
      {error && <ErrorBanner message={error} onRetry={reload} />}
      <div className="pv-settings__skins" role="group" aria-label={t('skin.title')}>
        {entries.map(({ id, name, hint, isLocalOnly }) => (
          <button
            key={id}
            type="button"
            className="pv-settings__skin"
            aria-pressed={id === skinId}
            disabled={!isSkinId(id)}
            onClick={() => {
              // Only ids known to the client get here, as the tiles of others are disabled.
              setSkin(id);
              // Without a look to send, keep still confirms the choice with a toast.
              keep(isOffered(id) ? { theme_id: id } : undefined);
            }}
          >
            {isSkinId(id) && (
              <img src={`/skins/${id}/preview.webp`} alt="" width={512} height={320} loading="lazy" />
            )}
            <strong>{name}</strong>
            {id === skinId && <Check size={16} aria-hidden="true" />}
            {isLocalOnly && <span className="pv-badge">{t('skin.localOnly')}</span>}
            <span className="pv-settings__detail">{hint}</span>
          </button>
        ))}
      </div>
      <label className="pv-settings__row">
        <span className="pv-settings__label">{t('skin.appearance')}</span>
        <select
          className="pv-select"
          value={appearance}
          onChange={({ target }) => {
            // Gives the value the type of a mode without a cast. It finds one because the options
            // are made from the same list.
            const mode = appearanceModes.find((one) => one === target.value)!;
            setAppearance(mode);
            // The appearance belongs to no single skin, so it is enough that a catalogue is there
            // or still on its way.
            keep(loading || catalogue ? { appearance: mode } : undefined);
          }}
        >
          {appearanceModes.map((mode) => (
            <option key={mode} value={mode}>
              {t(`skin.appearance_${mode}`)}
            </option>
          ))}
        </select>
      </label>
      {getSkin(skinId).appearances.length < 2 && <p className="pv-settings__detail">{t('skin.lightOnly')}</p>}
    </SettingsSection>
  );
}

/**
 * Taken from the API function, so the two cannot drift apart.
 */
type AccountLook = Parameters<typeof api.updateThemeSettings>[0];

/** Tells the service what was chosen, one after the other, so that the last choice is the one that stays. */
function useKeepOnAccount() {
  const { t } = useTranslation();
  const showToast = useToast();
  // The end of the queue. A ref keeps it across renders, so the function returned by a later
  // render still lines up behind earlier saves.
  const lastSaved = useRef(Promise.resolve());

  /** @param look none when this device alone can keep it */
  return (look: AccountLook | undefined) => {
    // If A and then B are clicked quickly, the request for B starts only when that for A has
    // ended. A failed request ends in a toast inside its own link, so it does not hold up the
    // choices after it.
    lastSaved.current = lastSaved.current.then(async () => {
      try {
        if (look) await api.updateThemeSettings(look);
        showToast(t('common.saved'));
      } catch (failure) {
        showToast(apiErrorMessage(failure), 'error');
      }
    });
  };
}
