// How a memory profile could look: a page of invented data that anybody can open. It asks no service and keeps nothing.
import { Bell, Moon, Search } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { useState } from 'react';
import { MemoryDemoSection } from './MemoryDemoSection';
import { MemoryDemoThoughts } from './MemoryDemoThoughts';
import { MemoryDemoTopicRiver } from './MemoryDemoTopicRiver';
import './memoryDemo.css';
import { identity, modes, navigation, today, topics, type DemoMode, type DemoTopic } from './sampleMemory';

/**
 * The end of the slider and its last mark. cursorPlace divides by a 1440 of its own, so the two
 * numbers have to change together.
 */
const minutesOfDay = 1440;

/**
 * Holds the whole state of the demonstration; the parts below get values and report changes. The
 * minute is kept here, above the views that are swapped, so the cursor is where the slider left it
 * when the river comes back.
 */
export function ProfileMemoryDemoPage() {
  // Starts with the second topic, which has three thoughts. It is taken from topics itself because
  // the river compares by identity; the exclamation mark tells the compiler that the entry exists.
  const [topic, setTopic] = useState(topics[1]!);
  const [openThought, setOpenThought] = useState(0);
  // This is 16:55, which puts the cursor at 1015 / 1440 · 900, about 634 units from the left.
  const [minute, setMinute] = useState(1015);
  const [mode, setMode] = useState<DemoMode>('thoughts');

  // The open thought goes back to the first, as the old index may not exist in the new topic: with
  // the third thought open, a change to a topic with a single thought would otherwise leave none
  // open.
  function selectTopic(selected: DemoTopic) {
    setTopic(selected);
    setOpenThought(0);
    setMode('thoughts');
  }

  // In wait mode the old view finishes its exit before the next one enters, so they never share
  // the area. That relies on the keys: each mode has its own, so going from facts to goals also
  // counts as a swap and not as an update of the same section.
  return (
    <div className="memory-demo" lang="zh-CN">
      <Sidebar />
      <main className="memory-demo-main">
        <TopBar />
        <section className="memory-demo-identity">
          <span aria-hidden="true">{identity.number}</span>
          <div>
            <p>{identity.selfDescription}</p>
            <p>{identity.counts}</p>
          </div>
        </section>
        <div className="memory-demo-area">
          <AnimatePresence mode="wait" initial={false}>
            {mode === 'thoughts' ? (
              <motion.div
                key="thoughts"
                className="memory-demo-workspace"
                initial={{ opacity: 0 }}
                animate={{ opacity: 1 }}
                exit={{ opacity: 0 }}
                transition={{ duration: 0.2 }}
              >
                <MemoryDemoTopicRiver topic={topic} minute={minute} onSelectTopic={selectTopic} />
                <MemoryDemoThoughts topic={topic} active={openThought} onChange={setOpenThought} />
              </motion.div>
            ) : (
              <MemoryDemoSection key={mode} mode={mode} />
            )}
          </AnimatePresence>
        </div>
        <MinuteRail minute={minute} onChange={setMinute} />
        <ModeBar mode={mode} onChange={setMode} />
      </main>
    </div>
  );
}

/**
 * The current page is found by its label, so the text compared here and the one in navigation must
 * stay the same, or no entry is marked as current.
 */
function Sidebar() {
  return (
    <aside className="memory-demo-sidebar">
      <p className="memory-demo-brand">
        <i aria-hidden="true">P</i>
        <span>Parlevo</span>
      </p>
      <nav aria-label="主导航">
        {navigation.map(({ label, Icon }) => (
          <button
            key={label}
            type="button"
            aria-label={label}
            aria-current={label === '画像' ? 'page' : undefined}
          >
            <Icon size={18} aria-hidden="true" />
            <span>{label}</span>
          </button>
        ))}
      </nav>
      <div className="memory-demo-bars" aria-hidden="true">
        <i />
        <i />
        <i />
      </div>
    </aside>
  );
}

/**
 * The label is the only name a button has for screen readers, since its icon is hidden from them;
 * it also serves as the key.
 */
const topBarActions = [
  { label: '搜索', Icon: Search },
  { label: '通知', Icon: Bell },
  { label: '外观', Icon: Moon },
];

/**
 * The date is the fixed text of the sample data, so it doesn't follow the clock.
 */
function TopBar() {
  return (
    <header className="memory-demo-topbar">
      <div>
        <p className="memory-demo-label">{today}</p>
        <h1>画像</h1>
      </div>
      <span className="memory-demo-label">PROFILE / PRIVATE</span>
      {topBarActions.map(({ label, Icon }) => (
        <button key={label} type="button" aria-label={label}>
          <Icon size={18} aria-hidden="true" />
        </button>
      ))}
    </header>
  );
}

/**
 * Reads valueAsNumber because an input's value is a string. The marks are plain text in a fixed
 * order: the current minute always stands between 960 and 1200, wherever the slider is, and the
 * whole row is hidden from screen readers, which have the slider itself.
 */
function MinuteRail({ minute, onChange }: { minute: number; onChange: (minute: number) => void }) {
  return (
    <div className="memory-demo-rail">
      <input
        type="range"
        aria-label="一天中的分钟"
        min={0}
        max={minutesOfDay}
        value={minute}
        onChange={({ target }) => onChange(target.valueAsNumber)}
      />
      <div aria-hidden="true">
        {[0, 240, 480, 720, 960].map((mark) => (
          <span key={mark}>{mark}</span>
        ))}
        <strong>
          {minute} / {minutesOfDay}
        </strong>
        {[1200, minutesOfDay].map((mark) => (
          <span key={mark}>{mark}</span>
        ))}
      </div>
    </div>
  );
}

/**
 * Tests the count against undefined and not for truth, so a count of 0 would still be shown, while
 * thoughts, which has none, gets no badge.
 */
function ModeBar({ mode, onChange }: { mode: DemoMode; onChange: (mode: DemoMode) => void }) {
  return (
    <div className="memory-demo-modes" role="group" aria-label="画像区域">
      {modes.map(({ id, label, Icon, count }) => (
        <button key={id} type="button" aria-pressed={id === mode} onClick={() => onChange(id)}>
          <Icon size={17} aria-hidden="true" />
          {label}
          {count !== undefined && <span>{count}</span>}
        </button>
      ))}
    </div>
  );
}
