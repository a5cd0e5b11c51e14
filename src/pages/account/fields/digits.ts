// Phone numbers and codes arrive with blanks, dashes and country codes, from keyboards, clipboards and password managers.

export const phoneLength = 11;
export const codeLength = 6;

/**
 * Codes go to mobile numbers of mainland China, which begin with 1. So China's country code can go as soon as the number
 * itself begins. A number of another country keeps its "+", and every number all of its digits: without them, it could pass
 * for somebody else's in China.
 */
export function phoneDigits(text: string): string {
  return halfWidth(text)
    .replace(/[^\d+]|(?<=\d)\+/g, '')
    .replace(/^(?:\+|00)?86(?=1)/, '');
}

export function isPhoneNumber(digits: string): boolean {
  return /^1\d{10}$/.test(digits);
}

export function codeDigits(text: string): string {
  return halfWidth(text).replace(/\D/g, '').slice(0, codeLength);
}

/** Chinese and Japanese input methods write digits and signs of their own width. */
function halfWidth(text: string): string {
  return text.normalize('NFKC');
}
