// The mind map as an outline, with the lines of live notes.
import { Network, Waypoints } from 'lucide-react';
import type {
  MindmapNode as MindmapNodeRecord,
  SummarySectionOf,
} from '../../../api/records/summaryDocument';
import { attachTree } from '../../tree/attachTree';
import { SummarySectionShell } from '../SummarySectionShell';
import './mindmap.css';

export function MindmapSection({ section }: { section: SummarySectionOf<'mindmap'> }) {
  const { root } = section;
  if (!root) return null;
  return (
    <SummarySectionShell section={section} kind="mindmap">
      <div
        ref={attachTree}
        className="pv-live-summary-flow pv-summary-mindmap"
        data-pv-tree="flow"
        data-pv-tree-key={root.title}
      >
        <div className="pv-live-summary-head" data-pv-tree="root">
          <header className="pv-live-summary-root">
            <span className="pv-live-summary-root-icon" data-pv-tree="anchor">
              <Network size={15} aria-hidden="true" />
            </span>
            {root.title}
          </header>
          {root.content && <div className="pv-live-summary-lead">{root.content}</div>}
        </div>
        <div className="pv-live-summary-branches" data-pv-tree="branches">
          {root.children.map((branch, index) => (
            <Branch key={index} branch={branch} />
          ))}
        </div>
      </div>
    </SummarySectionShell>
  );
}

function Branch({ branch: { title, content, children } }: { branch: MindmapNodeRecord }) {
  return (
    <div className="pv-live-summary-section" data-pv-tree="section">
      <div className="pv-live-summary-section-heading" data-pv-tree="heading">
        <span className="pv-live-summary-section-icon" data-pv-tree="anchor">
          <Waypoints size={14} aria-hidden="true" />
        </span>
        {title}
      </div>
      {(content || children.length > 0) && (
        <div className="pv-live-summary-section-content" data-pv-tree="content">
          {content && (
            <div className="pv-live-summary-node-row" data-pv-tree="row">
              {content}
            </div>
          )}
          {children.map((child, index) => (
            <div key={index} className="pv-live-summary-node-row" data-pv-tree="row">
              <div className="pv-live-summary-node">
                <MindmapNode node={child} />
              </div>
            </div>
          ))}
        </div>
      )}
    </div>
  );
}

function MindmapNode({ node: { title, content, children } }: { node: MindmapNodeRecord }) {
  return (
    <>
      <div className="pv-summary-mindmap-leaf-title">{title}</div>
      {content && <div className="pv-summary-mindmap-text">{content}</div>}
      {children.map((child, index) => (
        <div key={index} className="pv-summary-mindmap-leaf">
          <MindmapNode node={child} />
        </div>
      ))}
    </>
  );
}
