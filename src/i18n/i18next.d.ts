import type { Dictionary } from './en';

declare module 'i18next' {
  interface CustomTypeOptions {
    nsSeparator: false;
    resources: { translation: Dictionary };
  }
}
