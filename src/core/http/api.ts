// The service's operations by name: `api.getMe()`. The REST client behind them, with the HTTP client and the schema's
// runtime, is loaded with the first call.
import type { RealApi } from '../../api/realApi';

type LazyApi = {
  [Name in keyof RealApi]: (
    ...args: Parameters<RealApi[Name]>
  ) => Promise<Awaited<ReturnType<RealApi[Name]>>>;
};

let realApi: Promise<RealApi> | undefined;

/** A failed load is not kept: the next call tries again. */
export function loadRealApi(): Promise<RealApi> {
  realApi ??= importRealApi();
  return realApi;
}

async function importRealApi(): Promise<RealApi> {
  try {
    // The one import upwards: the REST client is built on this folder, and only loaded from here.
    // oxlint-disable-next-line no-restricted-imports
    return (await import('../../api/realApi')).realApi;
  } catch (failure) {
    realApi = undefined;
    throw failure;
  }
}

export const api = new Proxy({} as LazyApi, {
  get: (_target, name) => {
    // A promise that is given the facade itself asks for this; it is no operation.
    if (name === 'then') return undefined;
    return async (...args: unknown[]) => {
      const operations = (await loadRealApi()) as unknown as Record<
        PropertyKey,
        (...args: unknown[]) => unknown
      >;
      return operations[name]!(...args);
    };
  },
});
