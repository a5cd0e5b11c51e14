// Letters that come with the client. Their sheets stay out of the one that the page waits for: a Chinese font alone has a
// hundred rules, one for each slice of its characters.
const sheets = {
  Nunito: () => import('./fonts/nunito.css'),
  'Baloo 2': () => import('./fonts/baloo.css'),
  'ZCOOL KuaiLe': () => import('@fontsource/zcool-kuaile/index.css'),
  'Cascadia Code': () => import('./fonts/cascadia.css'),
  'Jersey 10': () => import('./fonts/jersey.css'),
  'Bodoni Moda': () => import('./fonts/bodoni.css'),
  /** Latin letters alone: its characters would weigh as much as all else that the client brings. */
  'Ma Shan Zheng': () => import('./fonts/maShanZheng.css'),
};

/** Completes when Latin text can be drawn with them; Chinese characters come slice by slice, as the page needs them. */
export async function loadFonts(...families: (keyof typeof sheets)[]): Promise<void> {
  await Promise.all(
    families.map(async (family) => {
      await sheets[family]();
      await document.fonts.load(`1em "${family}"`, 'Parlevo');
    }),
  );
}
