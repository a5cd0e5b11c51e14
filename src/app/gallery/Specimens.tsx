import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Avatar } from '../../core/ui/Avatar';
import { BrandFavicon, BrandMark, BrandWordmark } from '../../core/ui/BrandMark';
import { Button } from '../../core/ui/Button';
import { Card } from '../../core/ui/Card';
import { EmptyState } from '../../core/ui/EmptyState';
import { ErrorBanner, InlineRetry } from '../../core/ui/ErrorBanner';
import { Markdown } from '../../core/ui/Markdown';
import { Skeleton } from '../../core/ui/Skeleton';
import { Spinner } from '../../core/ui/Spinner';
import { toneClassForName } from '../../core/ui/tone';
import { ButtonSpecimens } from './ButtonSpecimens';
import { FieldSpecimens } from './FieldSpecimens';
import { FrameSpecimen } from './FrameSpecimen';
import { OverlaySpecimens } from './OverlaySpecimens';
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
