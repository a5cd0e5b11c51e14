/*
 * Joins the voices that await a name to the sheet that asks for it. The transcript calls name()
 * with a speaker's id, which puts that voice's suggestion into state and so into the sheet;
 * submitting accepts it under the given name.
 */
import { useMemo, useState, type ReactNode } from 'react';
import type { SuggestionRecord } from '../../../api/records/suggestion';
import { useSuggestionActions } from '../../../memory/suggestions/useSuggestionActions';
import { VoiceprintNameSheet } from '../../../memory/suggestions/VoiceprintNameSheet';
import type { SpeakerNaming } from '../../../minutes/transcript/TranscriptCard';
import { useUnnamedVoices } from './foundInMoment';

/** Lets the user say who a speaker of the transcript is. The view shows the sheet, which asks for the name. */
export function useNaming(momentId: number): [SpeakerNaming, ReactNode] {
  const voices = useUnnamedVoices(momentId);
  const { accept } = useSuggestionActions();
  const [asked, setAsked] = useState<SuggestionRecord>();
  // Stays the same object until the voices change.
  const naming = useMemo(
    () => ({
      canName: (speakerId: string) => voices.has(speakerId),
      name: (speakerId: string) => setAsked(voices.get(speakerId)),
    }),
    [voices],
  );
  const sheet = (
    <VoiceprintNameSheet
      item={asked}
      onClose={() => setAsked(undefined)}
      onSubmit={(voice, name) => {
        // The sheet's item is cleared at once, without waiting for the answer.
        setAsked(undefined);
        void accept([voice], { [voice.suggestion_id]: name });
      }}
    />
  );
  return [naming, sheet];
}
