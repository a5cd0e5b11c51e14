import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SegmentedTabs } from '../../core/ui/SegmentedTabs';
import { TextArea, TextField } from '../../core/ui/TextField';

/** Words of very different lengths, and many of them for a phone. */
const kinds = ['all', 'profile_relation', 'user_hotword', 'user_todo'] as const;

export function FieldSpecimens({ name }: { name: string }) {
  const { t } = useTranslation();
  const [tab, setTab] = useState('light');
  const [kind, setKind] = useState<(typeof kinds)[number]>('all');
  return (
    <div className="gallery-columns">
      <div className="pv-stack">
        <TextField label={t('settings.username')} placeholder={name} />
        <TextField label={t('settings.username')} defaultValue={name} error={t('common.loadFailed')} />
        <TextField label={t('settings.username')} defaultValue={name} disabled />
      </div>
      <div className="pv-stack">
        <TextArea label={t('feedback.title')} rows={3} placeholder={name} />
        <div className="pv-row">
          <select className="pv-select" aria-label={t('userMenu.language')} defaultValue="1">
            <option value="1">{name}</option>
            <option value="2">{t('common.cancel')}</option>
          </select>
          <label className="pv-check">
            <input type="checkbox" defaultChecked />
            {t('common.confirm')}
          </label>
          <label className="pv-check">
            <input type="checkbox" />
            {t('common.cancel')}
          </label>
        </div>
      </div>
      <div className="pv-stack">
        <SegmentedTabs
          ariaLabel={t('skin.appearance')}
          value={tab}
          onChange={setTab}
          tabs={[
            { value: 'system', label: t('skin.appearance_system') },
            { value: 'light', label: t('skin.appearance_light') },
            { value: 'dark', label: t('skin.appearance_dark'), disabled: true },
          ]}
        />
        <SegmentedTabs
          ariaLabel={t('suggestions.notice.label')}
          value={kind}
          onChange={setKind}
          tabs={kinds.map((value) => ({ value, label: t(`suggestions.kind.${value}`) }))}
        />
        <div className="pv-row">
          <button type="button" className="pv-chip" aria-pressed="true">
            {t('common.viewAll')}
          </button>
          <button type="button" className="pv-chip" aria-pressed="false">
            {name}
          </button>
        </div>
      </div>
    </div>
  );
}
