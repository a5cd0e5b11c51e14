// What to capture, and for sound, from where.
import { Check, ChevronDown, File, Image, Link, Mic, PenLine, type LucideIcon } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { enterMenu, moveInMenu } from '../../../core/ui/menuKeys';
import { SkinSlot, type SkinSlotMomentType } from '../../../core/ui/SkinSlot';
import { useOverlay } from '../../../core/ui/useOverlay';
import { usePressOutside } from '../../../core/ui/usePressOutside';
import type { RecordingSource } from '../../../recording/audio/sources';
import { audioSources, captureModes, type CaptureMode } from './captureModes';
import './captureModeTabs.css';

interface CaptureModeTabsProps {
  mode: CaptureMode;
  onMode: (mode: CaptureMode) => void;
  source: RecordingSource;
  onSource: (source: RecordingSource) => void;
  canCaptureSystemAudio: boolean;
  /** A conference session takes sound only. */
  audioOnly?: boolean;
  disabled: boolean;
}

export function CaptureModeTabs(props: CaptureModeTabsProps) {
  const { t } = useTranslation();
  const { mode, onMode, canCaptureSystemAudio, audioOnly, disabled } = props;
  if (audioOnly && !canCaptureSystemAudio) return null;
  return (
    <div className="pv-capture-tabs">
      {captureModes.map((entry) => {
        if (audioOnly && entry.mode !== 'audio') return null;
        if (entry.mode === 'audio' && canCaptureSystemAudio)
          return <AudioSourceMenu key="audio" {...props} />;
        return (
          <button
            key={entry.mode}
            type="button"
            className="pv-capture-tab"
            aria-pressed={entry.mode === mode}
            disabled={disabled}
            onClick={() => onMode(entry.mode)}
          >
            <CaptureModeGlyph kind={entry.glyph} />
            {t(entry.labelKey)}
          </button>
        );
      })}
    </div>
  );
}

/** Chooses sound first; once chosen, it opens the list of sources. */
function AudioSourceMenu({ mode, onMode, source, onSource, disabled }: CaptureModeTabsProps) {
  const { t } = useTranslation();
  const [wanted, setWanted] = useState(false);
  const isSelected = mode === 'audio';
  const open = wanted && isSelected && !disabled;
  const close = () => setWanted(false);
  const panel = useOverlay<HTMLDivElement>({ open, onClose: close, modal: false });
  const box = useRef<HTMLDivElement>(null);
  const listId = useId();
  const current = audioSources.find(({ value }) => value === source) ?? audioSources[0]!;

  usePressOutside(box, open, close);

  return (
    <div ref={box} className="pv-capture-source">
      <button
        type="button"
        className="pv-capture-tab"
        aria-pressed={isSelected}
        aria-expanded={isSelected ? open : undefined}
        aria-controls={open ? listId : undefined}
        aria-label={isSelected ? `${t('record.audioMode')} · ${t(current.labelKey)}` : undefined}
        disabled={disabled}
        onClick={() => (isSelected ? setWanted(!open) : onMode('audio'))}
        onKeyDown={(event) => isSelected && enterMenu(event, box.current!, () => setWanted(true))}
      >
        <CaptureModeGlyph />
        <span className="pv-capture-tab__label">
          {t(isSelected ? current.labelKey : 'record.audioMode')}
          {isSelected && <ChevronDown size={14} aria-hidden="true" />}
        </span>
      </button>
      {open && (
        <div
          ref={panel}
          id={listId}
          className="pv-menu-popover"
          role="menu"
          aria-label={t('record.source.label')}
          onKeyDown={moveInMenu}
        >
          {audioSources.map(({ value, labelKey }) => (
            <button
              key={value}
              type="button"
              role="menuitemradio"
              aria-checked={value === current.value}
              className="pv-menu-row"
              onClick={() => {
                onSource(value);
                close();
              }}
            >
              <span className="pv-menu-icon">
                {value === current.value && <Check size={16} aria-hidden="true" />}
              </span>
              {t(labelKey)}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}

const glyphs: Partial<Record<SkinSlotMomentType, LucideIcon>> = {
  note: PenLine,
  reflection: PenLine,
  image: Image,
  file: File,
  link: Link,
};

/** The microphone for everything that was heard. */
export function CaptureModeGlyph({ kind, size = 15 }: { kind?: SkinSlotMomentType; size?: number }) {
  const Glyph = (kind && glyphs[kind]) ?? Mic;
  const drawn = <Glyph size={size} aria-hidden="true" />;
  if (Glyph === Mic) return <SkinSlot name="icon.mic" size={size} fallback={drawn} />;
  return <SkinSlot name="icon.momentType" kind={kind!} size={size} fallback={drawn} />;
}
