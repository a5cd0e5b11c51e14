// What the background's shaders need to paint one picture.
import type { PromoPalette } from '../promoPalette';
import { graphLimits, type NodeGraph, type Stage } from './nodeGraph';
import { createPainter, type Painter } from './painter';
import baseSource from './shader/base.glsl?raw';
import formsSource from './shader/forms.glsl?raw';
import mainSource from './shader/main.glsl?raw';
import voiceSource from './shader/voice.glsl?raw';

/** Places are in the shader's units: the window's middle is (0, 0), its upper edge at 1. */
export interface FieldPicture {
  seconds: number;
  /** From 0 to 4; between two whole numbers the forms blend. */
  form: number;
  intensity: number;
  pulse: number;
  pointer: { x: number; y: number; presence: number };
  palette: PromoPalette;
  /** Set while the voice's form is near. */
  voice?: { stage: Stage; graph: NodeGraph };
}

export interface FieldCanvas {
  /** Paints nothing while the driver still compiles. Throws when it can't. */
  paint(picture: FieldPicture): void;
  close(): void;
}

const contextOptions: WebGLContextAttributes = {
  alpha: true,
  antialias: false,
  depth: false,
  stencil: false,
  premultipliedAlpha: false,
  powerPreference: 'low-power',
};

const shader = ({ withVoice }: { withVoice: boolean }) => `#version 300 es
${withVoice ? '#define WITH_VOICE' : ''}
#define MAX_LINES ${graphLimits.lines}
#define MAX_DOTS ${graphLimits.dots}
#define MAX_CHAINS ${graphLimits.chains}
${baseSource}${formsSource}${voiceSource}${mainSource}`;

/** Undefined where the browser has no WebGL 2 to give. */
export function openFieldCanvas(canvas: HTMLCanvasElement): FieldCanvas | undefined {
  const gl = canvas.getContext('webgl2', contextOptions);
  if (!gl || gl.isContextLost()) return undefined;
  const calm = createPainter(gl, shader({ withVoice: false }));
  let voiced: Painter | undefined;
  const graphValues = new Float32Array(4 * graphRows.total);
  gl.bindBufferBase(gl.UNIFORM_BUFFER, 0, gl.createBuffer());

  return {
    paint({ seconds, form, intensity, pulse, pointer, palette, voice }) {
      if (!calm.isReady()) return;
      // The first picture doesn't wait for the large shader.
      voiced ??= createPainter(gl, shader({ withVoice: true }));
      const values = {
        uResolution: [gl.drawingBufferWidth, gl.drawingBufferHeight],
        uTime: [seconds],
        uForm: [form],
        uIntensity: [intensity],
        uPulse: [pulse],
        uPointer: [pointer.x, pointer.y, pointer.presence],
        uSignalA: palette.signalA.map(toShare),
        uSignalB: palette.signalB.map(toShare),
        uSignalC: palette.signalC.map(toShare),
        uGlow: palette.glow.map(toShare),
        uGridTint: palette.grid.map(toShare),
        uWarn: palette.warn.map(toShare),
        uLit: [palette.lit ? 1 : 0],
      };
      if (!voice || !voiced.isReady()) return calm.paint(values);
      writeGraph(graphValues, voice.graph);
      gl.bufferData(gl.UNIFORM_BUFFER, graphValues, gl.DYNAMIC_DRAW);
      voiced.paint({ ...values, uStage: [voice.stage.gateX, voice.stage.cardEdge] });
    },
    // At once, with all that it holds: a browser has only a few contexts to give.
    close: () => gl.getExtension('WEBGL_lose_context')?.loseContext(),
  };
}

const toShare = (channel: number) => channel / 255;

/** Where the parts of the shader's block `Graph` begin, in rows of four numbers. */
const graphRows = (() => {
  const lines = 1;
  const dots = lines + graphLimits.lines;
  const chains = dots + graphLimits.dots;
  const lineStyles = chains + graphLimits.chains;
  const chainStyles = lineStyles + graphLimits.lines / 2;
  return { lines, dots, chains, lineStyles, chainStyles, total: chainStyles + graphLimits.chains };
})();

function writeGraph(values: Float32Array, { lines, dots, chains }: NodeGraph): void {
  const write = (row: number, numbers: number[]) => values.set(numbers, 4 * row);
  const ends = ({ from, to }: { from: number[]; to: number[] }) => [...from, ...to];
  const warm = dots.filter((dot) => dot.warm);
  const others = dots.filter((dot) => !dot.warm);
  write(0, [lines.length, dots.length, chains.length, warm.length]);
  write(graphRows.lines, lines.flatMap(ends));
  write(
    graphRows.dots,
    [...warm, ...others].flatMap(({ at, radius, light }) => [...at, radius, light]),
  );
  write(graphRows.chains, chains.flatMap(ends));
  write(
    graphRows.lineStyles,
    lines.flatMap(({ halfWidth, strength }) => [halfWidth, strength]),
  );
  write(
    graphRows.chainStyles,
    chains.flatMap(({ beads, radius, light, surge }) => [beads, radius, light, surge]),
  );
}
