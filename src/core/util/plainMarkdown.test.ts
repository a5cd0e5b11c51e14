import { expect, test } from 'vitest';
import { plainLinesOfMarkdown, plainTextOfMarkdown } from './plainMarkdown';

test.each([
  ['```js\ncode()\n```\n# Fog **card**\nwith _five_ steps', 'Fog card with five steps'],
  ['> - not this\n1. one [link](https://a.b) ![picture](x.png)', 'not this one link picture'],
  ['***all*** ~~gone~~ `code` snake_case_name __strong__', 'all gone code snake_case_name strong'],
  [
    '# Plan\n- - -\n1. **Ship** the `card`, see [the board](https://x.example)\n```\ncode\n```\n> ![map](m.png) _soon_',
    'Plan Ship the card, see the board map soon',
  ],
  ['before\n\n* * *\n\n> ---\n___\nafter', 'before after'],
  ['## 1. **Plan** for `v2`', '1. Plan for v2'],
  ['## 3\\. Budget \\*\\*C\\#\\*\\*', '3. Budget **C#**'],
  ['2 * 3 * 4, f(*x, *y) and 5 > 3', '2 * 3 * 4, f(*x, *y) and 5 > 3'],
  ['[![map](m.png)](https://a.b)', 'map'],
  ['# ', ''],
])('%j → %j', (markdown, text) => {
  expect(plainTextOfMarkdown(markdown)).toBe(text);
});

test('without the renderer, lists keep their lines and long paragraphs their end', () => {
  const paragraph = 'word '.repeat(1000);
  expect(plainLinesOfMarkdown(`## Plan\n\n- **Ship** it\n${paragraph}`)).toBe(
    `Plan\n\n• Ship it\n${paragraph}`,
  );
});
