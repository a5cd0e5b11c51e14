// All twenty places that a skin may draw, each in its states; an empty box shows the fallback "nothing".
import type { ReactNode } from 'react';
import { SkinSlot, useHasSkinSlot, type RadarPoint, type SkinSlotName } from '../../core/ui/SkinSlot';

const momentTypes = ['conversation', 'note', 'image', 'file', 'link', 'feed', 'reflection'] as const;
const navItems = ['record', 'timeline', 'chat', 'profile'] as const;
const pictures = [
  'record.processing',
  'auth.companion',
  'empty.generic',
  'empty.timeline',
  'empty.chat',
  'empty.profile',
  'brand.mark',
  'icon.mic',
] as const;
const sectionKinds =
  `todo full_content topics chapters timeline flowchart decisions table quotes mindmap speakers
  questions knowledge_points examples practice meeting_overview risks_issues conflicts knowledge_graph`.split(
    /\s+/,
  );

export function SlotSpecimens() {
  return (
    <div className="gallery-columns">
      {pictures.map((name) => (
        <Slot key={name} name={name}>
          <SkinSlot name={name} />
        </Slot>
      ))}
      <Slot name="nav.icon">
        {navItems.map((item) => (
          <span key={item} className="pv-row">
            <SkinSlot name="nav.icon" item={item} active={false} variant="sidebar" />
            <SkinSlot name="nav.icon" item={item} active variant="sidebar" />
            <SkinSlot name="nav.icon" item={item} active variant="mobile" />
          </span>
        ))}
      </Slot>
      <Slot name="icon.momentType">
        <span className="pv-row">
          {momentTypes.map((kind) => (
            <SkinSlot key={kind} name="icon.momentType" kind={kind} size={24} />
          ))}
        </span>
      </Slot>
      <Slot name="record.idle.companion">
        <SkinSlot name="record.idle.companion" state="idle" />
        <SkinSlot name="record.idle.companion" state="starting" />
      </Slot>
      <Slot name="summary.icon">
        <span className="pv-row">
          {sectionKinds.map((kind) => (
            <SkinSlot key={kind} name="summary.icon" kind={kind} tone="pv-final-summary-heading-icon">
              ·
            </SkinSlot>
          ))}
        </span>
      </Slot>
      <Slot name="player.rail">
        {[0, 0.4, 1].map((progress) => (
          <div key={progress} className="pv-player__rail" style={{ width: '100%' }}>
            <SkinSlot name="player.rail" progress={progress} />
          </div>
        ))}
      </Slot>
      <Slot name="chat.assistant.avatar">
        <SkinSlot name="chat.assistant.avatar" size={28} />
      </Slot>
      <Slot name="chrome.hud">
        <SkinSlot name="chrome.hud" />
      </Slot>
      <Slot name="profile.radar.path">
        <svg viewBox="0 0 420 320" width="260">
          <g transform="translate(50 0)">
            {[1, 0.75, 0.5, 0.25].map((share) => (
              <SkinSlot
                key={share}
                name="profile.radar.path"
                points={radar(() => share)}
                kind="ring"
                outermost={share === 1}
              />
            ))}
            <SkinSlot name="profile.radar.path" points={radar(topicShare)} kind="data" />
            {radar(topicShare).map(([x, y], index) => (
              <SkinSlot key={index} name="profile.radar.marker" x={x} y={y} selected={index === 0} />
            ))}
          </g>
        </svg>
      </Slot>
      <SkinSlot name="chrome.ambience" />
    </div>
  );
}

function Slot({ name, children }: { name: SkinSlotName; children: ReactNode }) {
  const filled = useHasSkinSlot(name);
  return (
    <div className="gallery-slot">
      <span className="pv-muted">
        {name}
        {!filled && ' (not drawn)'}
      </span>
      {children}
    </div>
  );
}

function topicShare(axis: number): number {
  return [0.9, 0.5, 0.7, 0.35, 0.8, 0.6][axis] ?? 0;
}

/** Six axes from the top clockwise, in the drawing space of the profile's radar. */
function radar(share: (axis: number) => number): RadarPoint[] {
  return Array.from({ length: 6 }, (_, axis) => {
    const angle = (axis / 6) * 2 * Math.PI - Math.PI / 2;
    return [160 + 102 * share(axis) * Math.cos(angle), 160 + 102 * share(axis) * Math.sin(angle)];
  });
}
