import { useEffect, useState } from 'react';
import { api } from '../../core/http/api';

/** Whether the account knows its user's voice, perhaps from another device; undefined until the service has said so. */
export function useHasVoice(isAsked: boolean): boolean | undefined {
  const [hasVoice, setHasVoice] = useState<boolean>();
  useEffect(() => {
    if (!isAsked) return;
    api.listVoiceprints().then(
      (voiceprints) => setHasVoice(voiceprints.some(({ subject }) => subject === 'self')),
      () => undefined,
    );
  }, [isAsked]);
  return hasVoice;
}
