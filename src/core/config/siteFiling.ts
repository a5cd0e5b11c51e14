import { safeHref } from '../util/safeHref';

const { PARLEVO_BUILD_FILING_NUMBER: number, PARLEVO_BUILD_FILING_URL: address } = import.meta.env;
const url = safeHref(address);

/** The website's registration with an authority, where the operator needs one. */
export const siteFiling = number && url ? { number, url } : undefined;
