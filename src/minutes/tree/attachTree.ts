import { liveSummaryTree } from './liveSummaryTree';
import './outline.css';

/** The `ref` of an outline: its lines are drawn for as long as it stands on the page. */
export function attachTree(outline: HTMLElement | null) {
  const tree = outline && liveSummaryTree(outline);
  return () => tree?.destroy();
}
