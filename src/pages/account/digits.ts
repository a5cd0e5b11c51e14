// Phone numbers and codes arrive with blanks, dashes and country codes, from keyboards, clipboards and password managers.

export const phoneLength = 11;
export const codeLength = 6;

export function phoneDigits(text: string): string {
  return digitsOf(text.replace(/^\s*(?:\+|00)86/, ''), phoneLength);
}

export function codeDigits(text: string): string {
  return digitsOf(text, codeLength);
}

function digitsOf(text: string, length: number): string {
  // Chinese and Japanese input methods also write full-width digits.
  return text.normalize('NFKC').replace(/\D/g, '').slice(0, length);
}
