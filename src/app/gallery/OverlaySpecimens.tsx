import { CalendarDays, Clock3, LogOut, Moon, Search, Settings } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BottomSheet } from '../../core/ui/BottomSheet';
import { Button } from '../../core/ui/Button';
import { Modal } from '../../core/ui/Modal';
import { TextArea, TextField } from '../../core/ui/TextField';
import { useToast } from '../../core/ui/toast';
import { useConfirm } from '../../core/ui/useConfirm';

export function OverlaySpecimens({ text }: { text: string }) {
  const { t } = useTranslation();
  const [open, setOpen] = useState<'modal' | 'wide' | 'sheet'>();
  const [confirm, confirmDialog] = useConfirm();
  const showToast = useToast();
  const close = () => setOpen(undefined);
  const ask = async () => {
    const confirmed = await confirm({
      title: t('userMenu.logoutUnsentTitle'),
      description: t('userMenu.logoutUnsentText'),
      confirmLabel: t('userMenu.logoutUnsentConfirm'),
      danger: true,
    });
    showToast(t(confirmed ? 'common.done' : 'common.cancel'), confirmed ? 'success' : 'info');
  };
  return (
    <div className="gallery-columns">
      <div className="pv-row">
        <Button variant="secondary" onClick={() => setOpen('modal')}>
          Modal
        </Button>
        <Button variant="secondary" onClick={() => setOpen('wide')}>
          Wide modal
        </Button>
        <Button variant="secondary" onClick={() => setOpen('sheet')}>
          Sheet
        </Button>
        <Button variant="secondary" onClick={() => void ask()}>
          Confirm
        </Button>
        {(['success', 'info', 'error'] as const).map((variant) => (
          <Button key={variant} variant="secondary" onClick={() => showToast(text.slice(0, 60), variant)}>
            Toast: {variant}
          </Button>
        ))}
      </div>
      <MenuSpecimen />
      <Modal
        open={open === 'modal' || open === 'wide'}
        onClose={close}
        title={t('feedback.title')}
        width={open === 'wide' ? 'wide' : 'normal'}
      >
        <div className="pv-stack">
          <p className="pv-muted">{text}</p>
          <TextArea label={t('settings.username')} rows={3} />
        </div>
        <div className="pv-modal__actions">
          <Button variant="secondary" onClick={() => void ask()}>
            {t('common.delete')}
          </Button>
          <Button onClick={close}>{t('common.save')}</Button>
        </div>
      </Modal>
      <BottomSheet open={open === 'sheet'} onClose={close} title={t('feedback.title')}>
        <div className="pv-stack">
          <p className="pv-muted">{text}</p>
          <TextField label={t('settings.username')} />
          <Button size="lg" onClick={() => void ask()}>
            {t('common.save')}
          </Button>
        </div>
      </BottomSheet>
      {confirmDialog}
    </div>
  );
}

function MenuSpecimen() {
  const { t } = useTranslation();
  const rows = [
    { icon: CalendarDays, label: t('userMenu.conferences') },
    { icon: Settings, label: t('userMenu.settings') },
    { icon: Moon, label: t('skin.appearance_dark') },
    { icon: Search, label: t('common.viewAll') },
    { icon: Clock3, label: t('nav.timeline') },
  ];
  return (
    <div className="pv-menu-popover" role="menu" aria-label="Menu">
      {rows.map(({ icon: Icon, label }) => (
        <button key={label} type="button" role="menuitem" className="pv-menu-row">
          <span className="pv-menu-icon">
            <Icon size={17} aria-hidden="true" />
          </span>
          {label}
        </button>
      ))}
      <hr className="pv-divider" />
      <button type="button" role="menuitem" className="pv-menu-row pv-menu-row--danger">
        <span className="pv-menu-icon">
          <LogOut size={17} aria-hidden="true" />
        </span>
        {t('userMenu.logout')}
      </button>
    </div>
  );
}
