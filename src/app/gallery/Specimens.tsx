import { Bell, CalendarDays, Clock3, LogOut, Moon, Plus, Search, Settings, Trash2 } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Avatar } from '../../core/ui/Avatar';
import { BackButton } from '../../core/ui/BackButton';
import { BottomSheet } from '../../core/ui/BottomSheet';
import { BrandFavicon, BrandMark, BrandWordmark } from '../../core/ui/BrandMark';
import { Button, type ButtonVariant } from '../../core/ui/Button';
import { Card } from '../../core/ui/Card';
import { EmptyState } from '../../core/ui/EmptyState';
import { ErrorBanner, InlineRetry } from '../../core/ui/ErrorBanner';
import { IconButton } from '../../core/ui/IconButton';
import { Markdown } from '../../core/ui/Markdown';
import { Modal } from '../../core/ui/Modal';
import { SegmentedTabs } from '../../core/ui/SegmentedTabs';
import { Skeleton } from '../../core/ui/Skeleton';
import { Spinner } from '../../core/ui/Spinner';
import { TextArea, TextField } from '../../core/ui/TextField';
import { toneClassForName } from '../../core/ui/tone';
import { useToast } from '../../core/ui/toast';
import { useConfirm } from '../../core/ui/useConfirm';
import { FrameSpecimen } from './FrameSpecimen';
import { RecordingSpecimen } from './RecordingSpecimen';
import { samplesFor } from './samples';
import { SlotSpecimens } from './SlotSpecimens';
import { VoiceSpecimen } from './VoiceSpecimen';

export function Specimens() {
  const { i18n } = useTranslation();
  const sample = samplesFor(i18n.language);
  return (
    <main className="gallery pv-route-enter">
      <Section title="Type">
        <p className="pv-kicker">Kicker · MAR 05</p>
        <h1 className="pv-display">{sample.title}</h1>
        <h2 className="pv-h1">{sample.title}</h2>
        <h3 className="pv-h2">{sample.title}</h3>
        <h4 className="pv-h3">{sample.title}</h4>
        <p>{sample.paragraph}</p>
        <p className="pv-longform">{sample.paragraph}</p>
        <p className="pv-muted">{sample.lead}</p>
        <p className="pv-faint">{sample.lead}</p>
        <p>
          <span className="pv-mono">MOMENTS</span> · <span className="pv-clock">1:02:47</span> ·{' '}
          <span className="pv-accent-text">{sample.name}</span>
        </p>
        <p className="pv-row">
          <BrandMark size={48} />
          <BrandFavicon />
          <BrandWordmark className="pv-h1" />
        </p>
      </Section>
      <Section title="Colours">
        <Swatches />
      </Section>
      <Section title="Buttons">
        <ButtonSpecimens />
      </Section>
      <Section title="Fields and choices">
        <FieldSpecimens name={sample.name} />
      </Section>
      <Section title="Cards">
        <div className="gallery-columns">
          <Card className="pv-stack">
            <div className="pv-row">
              <span className="pv-badge pv-badge--done">Done</span>
              <span className="pv-faint pv-clock">14:05 · 42:10</span>
            </div>
            <h3 className="pv-h2">{sample.title}</h3>
            <p className="pv-muted">{sample.lead}</p>
            <div className="pv-row">
              <Avatar name={sample.name} size={28} tinted />
              <Avatar name="Jun Park" size={28} tinted />
              <Avatar name="周然" size={28} tinted />
            </div>
          </Card>
          <Card>
            <Markdown text={sample.markdown} />
          </Card>
          <div className="pv-card-soft">
            <p>{sample.paragraph}</p>
          </div>
        </div>
      </Section>
      <Section title="Badges, chips, avatars">
        <BadgeSpecimens name={sample.name} />
      </Section>
      <Section title="Nothing there, failed, loading">
        <div className="gallery-columns">
          <EmptyState title={sample.title} hint={sample.hint} action={<Button>{sample.name}</Button>} />
          <div className="pv-stack">
            <ErrorBanner message={sample.lead} onRetry={() => {}} />
            <ErrorBanner message={sample.lead} />
            <InlineRetry onRetry={() => {}} />
            <div className="pv-card pv-stack" aria-busy="true">
              <Skeleton className="gallery-line" />
              <Skeleton />
              <Skeleton />
            </div>
            <div className="pv-row">
              <Spinner size={14} />
              <Spinner />
              <Spinner size={32} />
            </div>
          </div>
        </div>
      </Section>
      <Section title="Over the page">
        <OverlaySpecimens text={sample.paragraph} />
      </Section>
      <Section title="Recording and playing">
        <RecordingSpecimen />
      </Section>
      <Section title="Voices and dictation">
        <VoiceSpecimen />
      </Section>
      <Section title="The app's frame">
        <FrameSpecimen />
      </Section>
      <Section title="Slots of the skin">
        <SlotSpecimens />
      </Section>
    </main>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="gallery-section" id={title.toLowerCase().replace(/\W+/g, '-')}>
      <h2 className="pv-kicker">{title}</h2>
      {children}
    </section>
  );
}

const colours = `bg surface panel ink muted faint line line-strong accent accent-dark accent-hover accent-soft
  accent-contrast accent-text danger warn success blue plum pink wx graph-fill graph-text cat-1 cat-2 cat-3 cat-4 cat-5
  cat-6 cat-7 cat-8`.split(/\s+/);

function Swatches() {
  return (
    <div className="gallery-swatches">
      {colours.map((name) => (
        <span key={name} className="gallery-swatch">
          <i style={{ background: `rgb(var(--pv-${name}))` }} />
          {name}
        </span>
      ))}
    </div>
  );
}

const variants: ButtonVariant[] = ['primary', 'secondary', 'ghost', 'danger', 'wx'];

function ButtonSpecimens() {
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

/** Words of very different lengths, and many of them for a phone. */
const kinds = ['all', 'profile_relation', 'user_hotword', 'user_todo'] as const;

function FieldSpecimens({ name }: { name: string }) {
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
        <label className="pv-row">
          <input type="checkbox" role="switch" className="pv-switch" defaultChecked />
          {t('common.save')}
        </label>
        <label className="pv-row">
          <input type="checkbox" role="switch" className="pv-switch" />
          {t('common.save')}
        </label>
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

const badges = 'pending processing done failed decision action risk live published draft'.split(' ');

function BadgeSpecimens({ name }: { name: string }) {
  return (
    <>
      <div className="pv-row">
        {badges.map((kind) => (
          <span key={kind} className={`pv-badge pv-badge--${kind}`}>
            {kind}
          </span>
        ))}
      </div>
      <div className="pv-row">
        <Avatar name={name} />
        <Avatar />
        <Avatar name={name} onClick={() => {}} />
        <Avatar name="🦊 Fox" size={52} tinted />
        {['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'].map((letter) => (
          <Avatar key={letter} name={letter} tinted className={toneClassForName(letter)} />
        ))}
      </div>
    </>
  );
}

function OverlaySpecimens({ text }: { text: string }) {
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
