/*
 * Shows the panel of one mode as a title, a lead and a numbered list whose items slide in one
 * after another. The exit animation needs an AnimatePresence around the section, which the page
 * provides.
 */
import { motion } from 'motion/react';
import { DemoNumber } from './DemoNumber';
import { panels, type DemoMode } from './sampleMemory';

/**
 * Thoughts are excluded because panels has no entry for them. Each item starts 0.08 s after the
 * one before, so the third waits 0.16 s.
 */
export function MemoryDemoSection({ mode }: { mode: Exclude<DemoMode, 'thoughts'> }) {
  const { title, lead, items } = panels[mode];
  return (
    <motion.section
      className="memory-demo-section"
      initial={{ opacity: 0, y: 12 }}
      animate={{ opacity: 1, y: 0 }}
      exit={{ opacity: 0, y: -8 }}
      transition={{ duration: 0.22 }}
    >
      <p className="memory-demo-label">PV / PROFILE</p>
      <h2>{title}</h2>
      <p>{lead}</p>
      <ol>
        {items.map((item, index) => (
          <motion.li
            key={item}
            initial={{ opacity: 0, x: -12 }}
            animate={{ opacity: 1, x: 0 }}
            transition={{ delay: 0.08 * index, duration: 0.3 }}
          >
            <DemoNumber index={index} />
            {item}
          </motion.li>
        ))}
      </ol>
    </motion.section>
  );
}
