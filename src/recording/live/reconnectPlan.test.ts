import { expect, test, vi } from 'vitest';
import { planReconnect } from './reconnectPlan';

test.each([
  { code: 1006, failures: 0, plan: { action: 'retry', delayMs: 500 } },
  { code: 1012, failures: 4, plan: { action: 'retry', delayMs: 8000 } },
  { code: 1013, failures: 5, plan: { action: 'slow_retry', delayMs: 30_000 } },
  { code: 1006, failures: 9, isOffline: true, plan: { action: 'wait_online', delayMs: 2000 } },
  { code: 1000, failures: 0, plan: { action: 'give_up' } },
  { code: 1008, failures: 0, isOffline: true, plan: { action: 'give_up' } },
])('closed with $code after $failures failures: $plan.action', ({ code, failures, isOffline, plan }) => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  expect(planReconnect(code, failures, !isOffline)).toEqual(plan);
});
