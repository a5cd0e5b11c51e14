// The built page shows its skin's colour at once, however long the stylesheet takes.
//
// A stylesheet linked in the head keeps the window white until it has arrived. Here it is linked behind the page's root,
// and the head gets the one thing that the first frame needs of it: the page colour of every skin. The client itself
// still waits for the stylesheet, since a browser runs deferred scripts after all stylesheets that the page links.

/** @returns {import('vite').Plugin} */
export function firstFrame() {
  return {
    name: 'parlevo:first-frame',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle }) {
        const links = Array.from(html.matchAll(/<link rel="stylesheet"[^>]*href="\/([^"]+)"[^>]*>\s*/g));
        const [[link, fileName] = []] = links;
        const styles = fileName && bundle?.[fileName];
        if (!link || links.length > 1 || !styles || styles.type !== 'asset') {
          throw new Error(
            `The built page links ${links.length} stylesheets, not one: a style that main.tsx shares with a page loaded later must be imported by main.tsx itself.`,
          );
        }
        return html
          .replace(link, '')
          .replace('</head>', `<style>@layer reset{${pageColours(String(styles.source))}}</style>\n  </head>`)
          .replace('</body>', `  ${link.trim()}\n  </body>`);
      },
    },
  };
}

/**
 * Each rule that sets the page colour, without all else that it sets.
 * @param {string} styles
 */
function pageColours(styles) {
  const rules = styles.matchAll(/([^{}]+)\{[^{}]*?(--pv-bg:[\d\s]+)/g);
  return Array.from(rules, ([, selector, colour]) => `${selector}{${colour}}`).join('');
}
