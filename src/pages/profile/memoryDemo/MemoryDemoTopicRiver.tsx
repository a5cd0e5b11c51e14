/*
 * Draws the topics as streams in an SVG, with a button for each topic below it. The shapes come
 * from riverShapes as functions of lane, index and minute, so the component holds no state.
 * Choosing a topic goes to the parent, which passes it back as the selected one; that one then
 * gets a glow and a dot for each thought. Later parts are painted over earlier ones: ground, head,
 * streams, cursor, dots.
 */
import type { CSSProperties } from 'react';
import { cursorPlace, groundLineCount, groundLinePath, river, streamPath, thoughtPlace } from './riverShapes';
import { topics, type DemoTopic } from './sampleMemory';
import './memoryDemoTopicRiver.css';

interface MemoryDemoTopicRiverProps {
  /**
   * Has to be an object out of topics itself: selection is compared by identity, so an equal copy
   * would leave no stream or button marked.
   */
  topic: DemoTopic;
  /** Of the day. */
  minute: number;
  onSelectTopic: (topic: DemoTopic) => void;
}

/** Each topic is a stream through the day; the thoughts of the selected one lie on it. */
export function MemoryDemoTopicRiver({ topic, minute, onSelectTopic }: MemoryDemoTopicRiverProps) {
  // The cursor line reaches one drawing height beyond the top and the bottom, and only its
  // transform follows the minute: 720 puts it at 450. The group of dots is keyed by topic name, so
  // another topic mounts new dots and their delays count from the start.
  return (
    <div className="memory-demo-river">
      <svg viewBox={`0 0 ${river.width} ${river.height}`} role="img" aria-label="主题记忆流">
        <defs>
          <linearGradient id="memory-demo-stream" gradientUnits="userSpaceOnUse" x2={river.width}>
            <stop offset="0" className="memory-demo-river__source" />
            <stop offset="0.7" className="memory-demo-river__mouth" />
          </linearGradient>
        </defs>
        <GroundLines />
        <path
          className="memory-demo-river__head"
          d="M960 66C878 58 822 104 824 178c1 22-12 38-24 58-5 9 1 14 14 17-5 13-5 21 3 26-6 12-2 18 5 23-6 27 3 42 28 41 28-2 42 6 46 30l42 300"
        />
        {topics.map((one) => (
          <Stream key={one.name} topic={one} isSelected={one === topic} />
        ))}
        <line
          className="memory-demo-river__cursor"
          y1={-river.height}
          y2={2 * river.height}
          style={{ transform: `translateX(${cursorPlace(minute)}px)` }}
        />
        <g key={topic.name}>
          {topic.thoughts.map((thought, index) => {
            // Uses the height that streamPath has from x 590 onwards, so the dots lie on their
            // stream. In lane 1 the second thought is at x 702 and y 160 + 16 · sin(1.8), about
            // 175.6.
            const { x, y } = thoughtPlace(topic.lane, index);
            return (
              <g
                key={thought.headline}
                className="memory-demo-river__thought"
                style={after(0.28 + 0.12 * index)}
              >
                <circle cx={x} cy={y} r={11} />
                <circle cx={x} cy={y} r={4.5} />
              </g>
            );
          })}
        </g>
      </svg>
      <div className="memory-demo-river__topics" role="group" aria-label="选择主题">
        {topics.map((one) => (
          <button
            key={one.name}
            type="button"
            aria-pressed={one === topic}
            style={{ '--lane': one.lane } as CSSProperties}
            onClick={() => onSelectTopic(one)}
          >
            {one.name}
            <span>{one.score}</span>
          </button>
        ))}
      </div>
    </div>
  );
}

/**
 * The delays grow from line to line, up to 0.396 s for the last of the 34. The index can be the
 * key because the lines never change order.
 */
function GroundLines() {
  return Array.from({ length: groundLineCount }, (_, index) => (
    <path
      key={index}
      className="memory-demo-river__ground"
      d={groundLinePath(index)}
      style={after(0.012 * index)}
    />
  ));
}

/**
 * The glow comes first and uses the same path, so it lies under the stream. A topic with a score
 * of 0 gets the thin look.
 */
function Stream({ topic: { lane, score }, isSelected }: { topic: DemoTopic; isSelected: boolean }) {
  // At the left edge the lanes are spread further: lane 0 starts 25 units higher and lane 5 starts
  // 25 lower than without the spread, which fades to nothing at x 590.
  const path = streamPath(lane);
  const look = `${score === 0 ? 'is-thin' : ''} ${isSelected ? 'is-selected' : ''}`;
  return (
    <>
      {isSelected && <path className="memory-demo-river__glow" d={path} />}
      <path className={`memory-demo-river__stream ${look}`} d={path} style={after(0.06 * lane)} />
    </>
  );
}

/**
 * Gives a delay in seconds as an inline style; the animation itself has to come from the
 * stylesheet. The third thought gets 0.28 + 0.24 = 0.52 s.
 */
const after = (seconds: number): CSSProperties => ({ animationDelay: `${seconds}s` });
