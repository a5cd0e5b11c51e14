/*
 * Asks once per mount for what the service can do with summaries and draws again when the answer
 * comes.
 */
import { useEffect, useState } from 'react';
import type { SummaryCapabilitiesRecord } from '../../../api/records/summaryRun';
import { cachedSummaryCapabilities } from '../../../recording/moments/momentDetail';

/** None while the service hasn't said, and when it doesn't. */
export function useSummaryCapabilities(): SummaryCapabilitiesRecord | undefined {
  const [capabilities, setCapabilities] = useState<SummaryCapabilitiesRecord>();
  useEffect(() => {
    // Keeps an answer that arrives after unmounting from setting state.
    let isCurrent = true;
    void cachedSummaryCapabilities().then((answer) => isCurrent && setCapabilities(answer));
    return () => {
      isCurrent = false;
    };
  }, []);
  return capabilities;
}
