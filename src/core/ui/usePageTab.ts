import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { useComesBack } from './useComesBack';

/** The tab of each address that was open last. */
const tabs = new Map<string, string>();

/** The open tab of a page. Whoever comes back finds the one that he left: how far down he was belongs to that one. */
export function usePageTab<Tab extends string>(first: Tab): [Tab, (tab: Tab) => void] {
  const { pathname } = useLocation();
  const comesBack = useComesBack();
  const [tab, setTab] = useState(() => ((comesBack && tabs.get(pathname)) || first) as Tab);
  useEffect(() => void tabs.set(pathname, tab), [pathname, tab]);
  return [tab, setTab];
}
