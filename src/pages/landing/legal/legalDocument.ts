// What a legal document consists of. Its title is that of the links to it, in the dictionary.

export type LegalKind = 'privacy' | 'terms';

export interface LegalDocuments extends Record<LegalKind, LegalDocument> {
  /** Stands where the contact address would, on an installation whose operator has set none. */
  noContactEmail: string;
}

export interface LegalDocument {
  /** A short line in capitals above the title. */
  eyebrow: string;
  summary: string;
  sections: readonly LegalSection[];
}

interface LegalSection {
  /** Its anchor, the same in every language. */
  id: string;
  /** With its number. */
  title: string;
  content: readonly LegalBlock[];
}

/** A plain string is a paragraph. */
export type LegalBlock = string | MailParagraph | BulletedList | RowTable;

/** A paragraph with the contact address between its two halves. */
interface MailParagraph {
  beforeMail: string;
  afterMail: string;
}

interface BulletedList {
  bullets: readonly string[];
}

export interface RowTable {
  rows: readonly (readonly [label: string, description: string])[];
}
