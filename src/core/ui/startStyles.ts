// The stylesheet of the first page comes with the page. Where it got lost on the way, it is fetched again: without it nothing has
// its place, and pages that read colours from it fail.

const mostTries = 5;
const pauseMs = 1000;

/** Ends when the page has its styles; fails when they can't be had. Called before any page brings styles of its own. */
export async function startStyles(): Promise<void> {
  let link = document.querySelector('link[rel=stylesheet]')!;
  for (let tries = 1; !hasStyles(); tries += 1) {
    if (tries > mostTries) throw new Error('The stylesheet could not be fetched');
    // One after the other: the first that arrives will do.
    // oxlint-disable-next-line no-await-in-loop
    link = await fetchAgain(link);
  }
}

function hasStyles(): boolean {
  return getComputedStyle(document.documentElement).getPropertyValue('--pv-accent') !== '';
}

async function fetchAgain(lost: Element): Promise<Element> {
  const link = lost.cloneNode() as Element;
  await new Promise((resolve) => {
    link.addEventListener('load', resolve);
    link.addEventListener('error', () => setTimeout(resolve, pauseMs));
    lost.replaceWith(link);
  });
  return link;
}
