import type { CardGridContent, StructuredBlockContent, TableContent, TimelineContent } from './blockContent';

export function StructuredBlock({ content }: { content: StructuredBlockContent }) {
  if (content.type === 'table') return <TableBlock content={content} />;
  if (content.type === 'card_grid') return <CardGridBlock content={content} />;
  return <TimelineBlock content={content} />;
}

// The lists below never change in part, so that a place in them is as good as a name.

function TableBlock({ content: { caption, headers, rows } }: { content: TableContent }) {
  return (
    <div className="pv-live-table" tabIndex={0}>
      <table>
        {caption && <caption>{caption}</caption>}
        <thead>
          <tr>
            {headers.map((header, index) => (
              <th key={index} scope="col">
                {header}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            <tr key={index}>
              {row.map((cell, column) => (
                <td key={column}>{cell}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

function CardGridBlock({ content: { label, cards } }: { content: CardGridContent }) {
  return (
    <>
      <h3 className="pv-live-block__label">{label}</h3>
      <ul className="pv-live-cards">
        {cards.map((card, index) => (
          <li key={index}>
            <h4>{card.title}</h4>
            <ul>
              {card.items.map((item, place) => (
                <li key={place}>{item}</li>
              ))}
            </ul>
          </li>
        ))}
      </ul>
    </>
  );
}

function TimelineBlock({ content: { label, nodes } }: { content: TimelineContent }) {
  return (
    <>
      <h3 className="pv-live-block__label">{label}</h3>
      <ol className="pv-live-timeline">
        {nodes.map((node, index) => (
          <li key={index}>
            <strong>{node.label}</strong>
            {node.description && <p>{node.description}</p>}
          </li>
        ))}
      </ol>
    </>
  );
}
