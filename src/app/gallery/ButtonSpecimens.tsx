import { Bell, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BackButton } from '../../core/ui/BackButton';
import { Button, type ButtonVariant } from '../../core/ui/Button';
import { IconButton } from '../../core/ui/IconButton';

const variants: ButtonVariant[] = ['primary', 'secondary', 'ghost', 'danger', 'wx'];

export function ButtonSpecimens() {
  const { t } = useTranslation();
  const [saving, setSaving] = useState(false);
  const save = () => {
    setSaving(true);
    setTimeout(() => setSaving(false), 1500);
  };
  return (
    <>
      {(['lg', 'md', 'sm'] as const).map((size) => (
        <div key={size} className="pv-row">
          {variants.map((variant) => (
            <Button key={variant} variant={variant} size={size}>
              {t('common.confirm')}
            </Button>
          ))}
        </div>
      ))}
      <div className="pv-row">
        {variants.map((variant) => (
          <Button key={variant} variant={variant} loading>
            {t('common.confirm')}
          </Button>
        ))}
      </div>
      <div className="pv-row">
        {variants.map((variant) => (
          <Button key={variant} variant={variant} disabled>
            {t('common.confirm')}
          </Button>
        ))}
      </div>
      <div className="pv-row">
        <Button loading={saving} onClick={save}>
          {t('common.save')}
        </Button>
        <Button variant="secondary">
          <Plus size={16} aria-hidden="true" />
          {t('common.add')}
        </Button>
        <BackButton label={t('common.back')} />
        <BackButton label={t('common.back')} showLabel />
        <IconButton label={t('common.delete')}>
          <Trash2 size={18} aria-hidden="true" />
        </IconButton>
        <IconButton label={t('topbar.notifications')} disabled>
          <Bell size={18} aria-hidden="true" />
        </IconButton>
        <button type="button" className="pv-text-action">
          {t('common.viewAll')}
        </button>
      </div>
    </>
  );
}
