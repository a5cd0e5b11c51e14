/** A page lays out and draws anew only the group of lines that it has to, not all the thousands that hours of speech make. */
const linesPerGroup = 50;

export function inGroups<Line>(lines: readonly Line[]): Line[][] {
  return Array.from({ length: Math.ceil(lines.length / linesPerGroup) }, (_, index) =>
    lines.slice(index * linesPerGroup, (index + 1) * linesPerGroup),
  );
}
