import { useState } from 'react';
import type { SpeakerSubjectName } from '../../api/records/shared';
import type { VoiceprintRecord } from '../../api/records/voiceprint';
import { SegmentedTabs } from '../../core/ui/SegmentedTabs';
import { useToast } from '../../core/ui/toast';
import { SpeakerIdentity } from '../../minutes/SpeakerIdentity';
import { DictationButton } from '../../recording/dictation/DictationButton';
import { SpeakerSubjectPicker } from '../../recording/voiceprint/SpeakerSubjectPicker';
import { VoiceprintRecorder } from '../../recording/voiceprint/VoiceprintRecorder';

const subjects: readonly SpeakerSubjectName[] = ['self', 'other', 'unspecified'];

/** It really records, and really sends the voice to the service: for whoever is signed in. */
export function VoiceSpecimen() {
  const showToast = useToast();
  const [use, setUse] = useState<'new' | 'more' | 'onboarding'>('new');
  const [registered, setRegistered] = useState<VoiceprintRecord>();
  const [subject, setSubject] = useState<SpeakerSubjectName>('unspecified');
  const [text, setText] = useState('');
  return (
    <div className="gallery-columns">
      <div className="pv-card pv-stack">
        <SegmentedTabs
          ariaLabel="Use"
          value={use}
          onChange={setUse}
          tabs={[
            { value: 'new', label: 'New voice' },
            { value: 'more', label: 'One more sample', disabled: !registered },
            { value: 'onboarding', label: 'First run' },
          ]}
        />
        <VoiceprintRecorder
          key={use}
          onboarding={use === 'onboarding'}
          defaultDisplayName={use === 'onboarding' ? 'Maya' : ''}
          mergeTarget={use === 'more' ? registered : undefined}
          onRegistered={(voiceprint) => {
            setRegistered(voiceprint);
            showToast(`${voiceprint.display_name}: ${voiceprint.sample_count}`, 'success');
          }}
        />
      </div>
      <div className="pv-card pv-stack">
        <SpeakerSubjectPicker subject={subject} onChange={setSubject} />
        <div className="pv-row">
          {subjects.map((one) => (
            <SpeakerIdentity key={one} subject={one} showUnknown />
          ))}
        </div>
        <textarea className="pv-input pv-input--area" aria-label="Dictated" readOnly value={text} />
        <DictationButton scene="note" value={text} onChange={setText} disabled={false} />
      </div>
    </div>
  );
}
