import { dayChecksum } from './dayChecksum';

const commands = [
  'sudo make me a summary',
  '404_MEETING_FATIGUE_NOT_FOUND',
  'git commit -m "remember everything"',
  'rm -rf /lost_minutes',
  'there is no cloud, only someone else’s computer',
];

/** The command line at the window's lower edge. Its commands stand there twice, so that the loop has no seam. */
export function TerminalHud() {
  return (
    <aside className="pv-cy-hud" aria-hidden="true">
      <span className="pv-cy-hud__prompt">root@parlevo:~$</span>
      <span className="pv-cy-hud__viewport">
        <span className="pv-cy-hud__track">
          {[...commands, ...commands].map((command, index) => (
            <span key={index} className="pv-cy-hud__cmd">
              {command}
            </span>
          ))}
        </span>
      </span>
      <span className="pv-cy-hud__sum">{checksumOfToday()}</span>
    </aside>
  );
}

function checksumOfToday() {
  return dayChecksum(new Date());
}
