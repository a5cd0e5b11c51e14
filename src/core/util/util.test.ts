import { describe, expect, it } from 'vitest';
import { fetchAllPages } from './allPages';
import { createKey } from './createKey';
import { isEnter } from './keys';
import { randomId } from './random';
import { safeHref } from './safeHref';
import { cutText, cutUnits, firstCharacter } from './text';

describe('safeHref', () => {
  it.each([
    ['https://example.com/a?b#c', 'https://example.com/a?b#c'],
    [' /files/client.zip ', '/files/client.zip'],
    ['HTTP://example.com', 'HTTP://example.com'],
    ['javascript:alert(1)', undefined],
    ['java\nscript:alert(1)', undefined],
    ['data:text/html,hi', undefined],
    ['mailto:someone@example.com', undefined],
    ['example.com', undefined],
    ['', undefined],
    [null, undefined],
  ])('%j → %j', (address, expected) => {
    expect(safeHref(address)).toBe(expected);
  });

  it('accepts mail addresses where asked', () => {
    expect(safeHref('mailto:someone@example.com', { mail: true })).toBe('mailto:someone@example.com');
  });
});

describe('text by characters', () => {
  it('never cuts an emoji in half', () => {
    expect(cutText('🎤🎤🎤', 2, '…')).toBe('🎤🎤…');
    expect(cutText('🎤🎤', 2, '…')).toBe('🎤🎤');
    expect(cutUnits('🎤🎤🎤', 5)).toBe('🎤🎤');
    expect(firstCharacter(' 🎤 Mia')).toBe('🎤');
  });
});

describe('Enter', () => {
  it.each([
    [{ key: 'Enter' }, true],
    [{ key: 'Enter', isComposing: true }, false],
    [{ key: 'Enter', nativeEvent: { isComposing: true } }, false],
    [{ key: 'Enter', nativeEvent: { isComposing: false, keyCode: 229 } }, false],
    [{ key: 'a' }, false],
  ])('%j → %s', (event, expected) => {
    expect(isEnter(event)).toBe(expected);
  });
});

describe('create key', () => {
  it('stays for the same content, changes with it and after a success', () => {
    const key = createKey();
    const first = key.keyFor({ title: 'Minutes' });
    expect(key.keyFor({ title: 'Minutes' })).toBe(first);
    expect(key.keyFor({ title: 'Other' })).not.toBe(first);
    const second = key.keyFor({ title: 'Minutes' });
    key.renew();
    expect(key.keyFor({ title: 'Minutes' })).not.toBe(second);
  });
});

it('random ids are version 4 UUIDs', () => {
  expect(randomId()).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
});

it('pages are fetched until the list or the limit ends, one at least', async () => {
  const fetchPage = async (token: string) => ({
    items: [token],
    next_page_token: token === '' ? 'b' : token === 'b' ? 'c' : '',
  });
  expect(await fetchAllPages(fetchPage, 9)).toEqual({ items: ['', 'b', 'c'], nextToken: '', pages: 3 });
  expect(await fetchAllPages(fetchPage, 2)).toEqual({ items: ['', 'b'], nextToken: 'c', pages: 2 });
  expect(await fetchAllPages(fetchPage, 0)).toEqual({ items: [''], nextToken: 'b', pages: 1 });
});
