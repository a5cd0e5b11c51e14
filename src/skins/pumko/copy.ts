import type { CopyOverlay } from '../../core/language/overlay';

const slogan = 'Parlevo · 做你的史官';

export const copy: CopyOverlay = { zh: { userMenu: { aboutSlogan: slogan }, login: { slogan } } };
