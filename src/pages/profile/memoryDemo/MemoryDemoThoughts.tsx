/*
 * Lists the thoughts of one topic as an accordion with at most one open. Which one is open is
 * decided by the parent: a click only reports an index, and the text unfolds once that index comes
 * back as active.
 */
import { ChevronDown } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { useReducedMotion } from '../../../core/ui/reducedMotion';
import { DemoNumber } from './DemoNumber';
import type { DemoTopic } from './sampleMemory';

interface MemoryDemoThoughtsProps {
  topic: DemoTopic;
  /** The open thought. */
  active: number;
  /**
   * Gets the index of the clicked thought, also when it is the open one; a parent that just stores
   * it leaves that thought open.
   */
  onChange: (index: number) => void;
}

/**
 * Headlines are the keys, so they must differ within a topic. As the presence starts with initial
 * off, a thought that is open when its article mounts shows at once, and only later changes unfold
 * or fold.
 */
export function MemoryDemoThoughts({ topic, active, onChange }: MemoryDemoThoughtsProps) {
  // With reduced motion the duration is 0 instead of 0.26 s, so the text opens without a visible
  // movement.
  const isStill = useReducedMotion();
  return (
    <section className="memory-demo-thoughts" aria-label={topic.name}>
      <header>
        <p className="memory-demo-label">当前主题</p>
        <h2>{topic.name}</h2>
        <p>
          分数 {topic.score} · 来自 {topic.mentions} 条记录
        </p>
      </header>
      {topic.thoughts.length === 0 && <p className="memory-demo-thoughts__none">这个主题还在积累中</p>}
      {topic.thoughts.map(({ headline, date, content }, index) => (
        <article key={headline}>
          <button type="button" aria-expanded={index === active} onClick={() => onChange(index)}>
            <DemoNumber index={index} />
            <span>
              <strong>{headline}</strong>
              <time>{date}</time>
            </span>
            <ChevronDown size={16} aria-hidden="true" />
          </button>
          <AnimatePresence initial={false}>
            {index === active && (
              <motion.p
                initial={{ height: 0, opacity: 0 }}
                animate={{ height: 'auto', opacity: 1 }}
                exit={{ height: 0, opacity: 0 }}
                transition={{ duration: isStill ? 0 : 0.26 }}
              >
                {content}
              </motion.p>
            )}
          </AnimatePresence>
        </article>
      ))}
    </section>
  );
}
