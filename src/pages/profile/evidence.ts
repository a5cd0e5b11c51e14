import type { ProfileEvidenceRecord } from '../../api/records/profile';

/** What the user has said or written, word for word. */
interface EvidenceQuote extends ProfileEvidenceRecord {
  quote: string;
}

interface Backed {
  evidence: readonly ProfileEvidenceRecord[];
  /** Stands in when no single piece of evidence has one. */
  quote?: string;
}

export function evidenceQuotes({ evidence, quote }: Backed): EvidenceQuote[] {
  const quotes = evidence.filter((one): one is EvidenceQuote => Boolean(one.quote));
  if (quotes.length > 0 || !quote) return quotes;
  return [{ external_id: '', quote }];
}
