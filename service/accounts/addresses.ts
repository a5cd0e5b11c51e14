// E-mail addresses, phone numbers and names in the one form in which accounts and codes are kept.
import { Failure } from '../core/errors';

const usernameMostCharacters = 64;

export function readEmail(text: string): string {
  const email = text.trim().toLowerCase();
  // Whatever steers a terminal has no place in it: codes and their addresses are printed there.
  if (!/^[^\s\p{C}@<>"]{1,64}@[^\s\p{C}@<>"]{1,190}$/u.test(email))
    throw new Failure('invalid', 'EMAIL_INVALID', 'Enter a valid email address.');
  return email;
}

export function readPhone(text: string): string {
  // With or without China's country code it is one number, and one account.
  const phone = text.replace(/[\s()-]/g, '').replace(/^(?:\+|00)86(?=1\d{10}$)/, '');
  if (!/^\+?\d{5,15}$/.test(phone))
    throw new Failure('invalid', 'PHONE_INVALID', 'Enter a valid phone number.');
  return phone;
}

export function readUsername(text: string): string {
  const username = text.trim();
  if (!username || username.length > usernameMostCharacters)
    throw new Failure(
      'invalid',
      'USERNAME_INVALID',
      `A username needs 1 to ${usernameMostCharacters} characters.`,
    );
  return username;
}
