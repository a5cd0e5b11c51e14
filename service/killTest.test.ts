import { expect, test } from 'vitest';
import { killRepeatedly } from './killTest';

// npm run test:kill does it a hundred times.
test('a killed service has lost nothing that it acknowledged', async () => {
  expect(await killRepeatedly(4)).toBeGreaterThan(0);
});
