interface ListTotalProps {
  /** What is counted, with its measure word. */
  unit: string;
  total: number;
  shown: number;
}

/** How long the list is, and whether its end is out of sight. */
export function ListTotal({ unit, total, shown }: ListTotalProps) {
  return (
    <p className="pv-admin__total pv-muted">
      共 {total} {unit}
      {shown < total && <span>，显示前 {shown}</span>}
    </p>
  );
}
