/*
 * Fills one user's memory through a running test service and reads the profile back over HTTP. The
 * profile is first read empty; then a meeting with several speakers, three texts about one subject
 * and two texts with facts go in. The dates of the texts matter, because they decide which fact is
 * current and how thoughts are ordered. The last request asks for the same profile in another
 * language.
 */
import { expect, test } from 'vitest';
import { productMeeting } from '../minutes/fixtures/productMeeting';
import { startMemoryTest } from './testing';

test('the profile is made of what the user said, and of nothing else', async () => {
  const service = await startMemoryTest();
  const user = await service.signIn();
  const profile = async () => (await service.call('GET /profile', undefined, user.accessToken)).body.profile;
  expect(await profile()).toEqual({ overview: {}, thoughts: {} });

  const aboutUser = "I live in Leeds. I'm a gardener at the town park.";
  // Months count from 0, so 3 is April; a higher number means a later moment.
  const day = (number: number) => new Date(Date.UTC(2026, 3, number, 8));
  service.add(user, productMeeting);
  const roses = [
    'The roses need a stronger fence this spring.',
    'New roses arrived from the nursery, and the fence is up.',
    'The roses are growing along the fence at last.',
  ];
  roses.forEach((text, index) => service.add(user, { text, startedAt: day(index + 1) }));
  service.add(user, { text: aboutUser, startedAt: day(4) });
  // Said a day after Leeds, so it replaces that as the current home.
  service.add(user, { text: 'I live in York.', startedAt: day(5) });

  const { overview, thoughts, factCategories } = await profile();
  // The three are the work, York and also Leeds: a replaced fact still counts.
  expect(overview).toMatchObject({ positioning: 'Gardener at the town park', factCount: 3 });
  expect(thoughts.topics[0]).toMatchObject({ name: 'Roses', mentionCount: 3, score: 100 });
  const trail = thoughts.groups.find(({ name }: { name: string }) => name === 'Roses');
  // Newest first.
  expect(trail.thoughts.map(({ content }: { content: string }) => content)).toEqual(roses.toReversed());
  const quotes = thoughts.timeline.map(
    ({ evidence }: { evidence: { quote: string }[] }) => evidence[0]?.quote,
  );
  // Only this speaker's lines of the meeting are allowed as quotes; a thought taken from another
  // participant would fail below.
  const own = productMeeting.segments.filter(({ speaker }) => speaker?.displayName === 'Maya Lindqvist');
  const said = [...own.map(({ text }) => text), ...roses, aboutUser].join('\n');
  for (const quote of quotes) expect(said).toContain(quote);

  const home = factCategories.find(({ categoryId }: { categoryId: string }) => categoryId === 'home');
  expect(home.facts.map(({ title, temporalMode }: Record<string, string>) => [title, temporalMode])).toEqual([
    ['York', 'PARLEVO_PROFILE_FACT_TEMPORAL_MODE_CURRENT'],
    ['Leeds', 'PARLEVO_PROFILE_FACT_TEMPORAL_MODE_HISTORICAL'],
  ]);

  // The categories are headings of the page, whatever language the facts are in.
  const inFrench = { authorization: `Bearer ${user.accessToken}`, 'accept-language': 'fr-FR' };
  // Sent with plain fetch in order to set the language header; the facts themselves remain
  // English.
  const french = await fetch(`${service.origin}/api/v1/profile`, { headers: inFrench });
  expect(await french.text()).toContain('Travail et études');
  await service.close();
});
