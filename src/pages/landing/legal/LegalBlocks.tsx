import { legalContactEmail } from '../legalMeta';
import type { LegalBlock, RowTable } from './legalDocument';

interface LegalBlocksProps {
  blocks: readonly LegalBlock[];
  noContactEmail: string;
}

export function LegalBlocks({ blocks, noContactEmail }: LegalBlocksProps) {
  return blocks.map((block, index) => {
    if (typeof block === 'string') return <p key={index}>{block}</p>;
    if ('rows' in block) return <LegalRowTable key={index} rows={block.rows} />;
    if ('bullets' in block)
      return (
        <ul key={index}>
          {block.bullets.map((text) => (
            <li key={text}>{text}</li>
          ))}
        </ul>
      );
    return (
      <p key={index}>
        {block.beforeMail}
        {legalContactEmail ? <LegalMailLink address={legalContactEmail} /> : noContactEmail}
        {block.afterMail}
      </p>
    );
  });
}

function LegalMailLink({ address }: { address: string }) {
  return <a href={`mailto:${address}`}>{address}</a>;
}

function LegalRowTable({ rows }: RowTable) {
  return (
    <dl>
      {rows.map(([label, description]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{description}</dd>
        </div>
      ))}
    </dl>
  );
}
