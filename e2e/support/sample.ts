// For tests against a service that is full of sample data, with the client's sources in front of it.
import type { BrowserContext } from '@playwright/test';
import { fillWithSampleData, type SampleData } from '../../service/demo/demo';
import { startSession, test as withService } from './service';
import { serveSources } from './sources';

export { expect } from '@playwright/test';

interface Sample extends SampleData {
  /** Of the client's sources, with the service behind them. */
  origin: string;
  /** What is opened in the context from then on belongs to the one whom the sample data belongs to. */
  signIn(context: BrowserContext): Promise<void>;
}

export const test = withService.extend<object, { sample: Sample }>({
  sample: [
    async ({ service }, provide) => {
      const data = await fillWithSampleData(service);
      const sources = await serveSources(service.origin);
      const signIn = (context: BrowserContext) => startSession(context, service, data!.userId);
      await provide({ ...data!, origin: sources.origin, signIn });
      await sources.close();
    },
    { scope: 'worker', timeout: 120_000 },
  ],
  baseURL: ({ sample }, provide) => provide(sample.origin),
});
