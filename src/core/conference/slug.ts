/** Leads elsewhere: an address from before there were conferences of one's own. */
const reservedSlug = 'parlevo-demo';

/**
 * Whether a conference can be reached under "/meetings/{slug}": lower-case letters, digits and single hyphens. A number
 * alone would name a moment.
 */
export function isConferenceSlug(text: string): boolean {
  return /^[a-z\d]+(-[a-z\d]+)*$/.test(text) && /[a-z]/.test(text) && text !== reservedSlug;
}
