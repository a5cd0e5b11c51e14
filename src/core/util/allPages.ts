interface Page<Item> {
  items: Item[];
  /** Empty after the last page. */
  next_page_token?: string;
}

/** Loads a list page after page, at least one and at most `pageLimit`; a page that fails fails the whole call. */
export async function fetchAllPages<Item>(
  fetchPage: (pageToken: string) => Promise<Page<Item>>,
  pageLimit: number,
): Promise<{ items: Item[]; nextToken: string; pages: number }> {
  const items: Item[] = [];
  let nextToken = '';
  let pages = 0;
  do {
    // Only the page before knows the token.
    // oxlint-disable-next-line no-await-in-loop
    const page = await fetchPage(nextToken);
    items.push(...page.items);
    nextToken = page.next_page_token ?? '';
    pages += 1;
  } while (nextToken && pages < pageLimit);
  return { items, nextToken, pages };
}
