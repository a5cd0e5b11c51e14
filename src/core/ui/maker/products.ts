// The maker's products and where they live. Deployments name the sites; a product without one is shown, but leads nowhere.
import type { ParseKeys } from 'i18next';
import { safeHref } from '../../util/safeHref';

export interface Product {
  id: 'parlevo' | 'lisbora' | 'tavrino';
  name: string;
  blurb: ParseKeys;
  site: string | undefined;
}

const env = import.meta.env;

/** The preview of the website leads to the previews of the others. */
export function productsFor(host: string): readonly Product[] {
  const isPreview = host.startsWith('preview.');
  const siteOf = (site: string | undefined, preview: string | undefined) =>
    safeHref((isPreview ? preview : site) ?? '');
  return [
    {
      id: 'parlevo',
      name: 'Parlevo',
      blurb: 'products.parlevo.blurb',
      site: siteOf(env.PARLEVO_BUILD_PARLEVO_SITE, env.PARLEVO_BUILD_PARLEVO_PREVIEW),
    },
    {
      id: 'lisbora',
      name: 'Lisbora',
      blurb: 'products.lisbora.blurb',
      site: siteOf(env.PARLEVO_BUILD_LISBORA_SITE, env.PARLEVO_BUILD_LISBORA_PREVIEW),
    },
    {
      id: 'tavrino',
      name: 'Tavrino',
      blurb: 'products.tavrino.blurb',
      site: siteOf(env.PARLEVO_BUILD_TAVRINO_SITE, env.PARLEVO_BUILD_TAVRINO_PREVIEW),
    },
  ];
}
