// A voice runs into a gate and leaves it as a graph of what was meant. Each part is worked out only where it can be seen:
// it has faded out before its place ends. This form costs as much as all the others; programs that don't show it do without.
#ifdef WITH_VOICE

/** Where the gate stands, and where the page's card covers the graph; see `nodeGraph.ts`. */
uniform vec2 uStage;

/** The graph of this moment, ready to be drawn: `nodeGraph.ts` works it out once a frame instead of once a pixel. */
layout(std140) uniform Graph {
  /** How many lines, dots, chains and warm dots there are. */
  vec4 counts;
  /** Both ends of each line. */
  vec4 lines[MAX_LINES];
  /** Place, radius and light of each dot; the warm ones come first. */
  vec4 dots[MAX_DOTS];
  /** Both ends of each chain of beads. */
  vec4 chains[MAX_CHAINS];
  /** Half the width and the strength of two lines each. */
  vec4 lineStyles[MAX_LINES / 2];
  /** Spaces between the beads, their radius, their light at rest, and what the stream adds. */
  vec4 chainStyles[MAX_CHAINS];
};

/** A solid dot in a tight halo. */
float crispDot(vec2 q, vec2 centre, float r, float px) {
  float d = distance(q, centre);
  return crispLine(d, r, px) + band(d, 2.4 * r * r) * mix(0.16, 0.46, uLit);
}

/** Lines, dots and warm dots. */
vec3 graphParts(vec2 p, float t, float px) {
  vec3 sum = vec3(0);
  for (int i = 0; i < MAX_LINES; i++) {
    if (i >= int(counts.x)) break;
    vec4 pair = lineStyles[i / 2];
    vec2 style = i % 2 == 0 ? pair.xy : pair.zw;
    sum.x += style.y * crispLine(segDist(p, lines[i].xy, lines[i].zw), style.x * px, px);
  }
  for (int i = 0; i < MAX_DOTS; i++) {
    if (i >= int(counts.y)) break;
    float value = dots[i].w * crispDot(p, dots[i].xy, dots[i].z * px, px);
    sum += i < int(counts.w) ? vec3(0, 0, value) : vec3(0, value, 0);
  }
  float front = flowWave(flowPhase(p.x, t), 2.2);
  for (int i = 0; i < MAX_CHAINS; i++) {
    if (i >= int(counts.z)) break;
    vec4 style = chainStyles[i];
    vec4 ends = chains[i];
    // Beads lie so far apart that only the nearest one can reach this pixel.
    float bead = round(alongSegment(p, ends.xy, ends.zw) * style.x) / style.x;
    sum.y += crispDot(p, mix(ends.xy, ends.zw, bead), style.y * px, px) * (style.z + style.w * front);
  }
  sum.x *= 1.2 + 0.78 * front;
  return sum;
}

/** Small lights that drift along with the graph. */
float graphDust(vec2 p, float t, float cardEdge) {
  vec2 cell = 15.0 * (p - vec2(0.055 * t, 0));
  float sh = hash21(mod(floor(cell), vec2(233, 47)));
  float sj = fract(57.3 * sh);
  vec2 offset = (vec2(sj, fract(29.1 * sj)) - 0.5) * 0.7;
  return band(length(fract(cell) - 0.5 - offset) / 15.0, 0.000009) * step(0.52, sh)
    * (1.0 - smoothstep(0.3, 0.86, abs(p.y))) * (1.0 - smoothstep(cardEdge - 0.06, cardEdge + 0.1, p.x))
    * (0.18 + 1.05 * flowWave(flowPhase(p.x, t) + 0.7 * sj, 2.4)) * mix(0.55, 1.0, uLit);
}

/** Lines, dots and warm dots, as far as they show between the gate and the card that lies over the canvas. */
vec3 voiceTree(vec2 p, float t, float gateX, float cardEdge, float px) {
  float k = smoothstep(gateX - 0.005, gateX + 0.1, p.x)
    * (1.0 - smoothstep(cardEdge + 0.005, cardEdge + 0.1, p.x));
  vec3 parts = graphParts(p, t, px);
  return vec3(parts.x, 1.95 * parts.y + 0.52 * graphDust(p, t, cardEdge), 2.0 * parts.z) * k;
}

/** The bars of a recording that run to the gate, and the warm part of them. */
vec2 voiceBands(vec2 p, float t, float e, float gateX) {
  float toGate = clamp((gateX - p.x) / 1.45, 0.0, 1.0);
  float eaten = 1.0 - smoothstep(gateX - 0.075, gateX + 0.018, p.x);
  float bars = 38.0 * (p.x - 0.16 * t);
  float index = floor(bars);
  float offset = abs(fract(bars) - 0.5);
  float beat = power2(0.5 + 0.5 * sin(0.61 * index + 2.2 * t));
  float syllable = power2(power2(0.5 + 0.5 * sin(1.73 * index - 1.1 * t)));
  float accent = smoothstep(0.68, 0.96, hash11(mod(index, 191.0) + 17.0));
  float amplitude = (0.045 + 0.16 * beat + 0.1 * syllable + 0.11 * accent)
    * (0.62 + 0.38 * e) * smoothstep(0.02, 0.34, toGate);
  float y = abs(p.y);
  float bar = (1.0 - smoothstep(0.1, 0.26, offset)) * (1.0 - smoothstep(-0.012, 0.012, y - amplitude));
  float tips = 0.48 * band(abs(y - amplitude), 0.00007) * (1.0 - smoothstep(0.1, 0.3, offset));
  float axis = 0.24 * band(y, 0.000025);
  float warmX = gateX - 0.12 - mod(0.34 * t, 1.16);
  float warm = 0.82 * band(length(vec2(0.75 * (p.x - warmX), p.y)), 0.00038);
  float rush = 1.0 + 0.75 * smoothstep(gateX - 0.3, gateX - 0.035, p.x);
  return vec2(0.72 * bar + tips + axis + 0.2 * warm, warm) * eaten * rush;
}

/** Distance to a rectangle whose corners are cut off by `ch`; negative inside. */
float sdChamfer(vec2 q, float hw, float hh, float ch) {
  vec2 a = abs(q);
  vec2 beyond = a - vec2(hw, hh);
  float box = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0);
  return max(box, (a.x + a.y - (hw + hh - ch)) * 0.7071068);
}

/** The gate's frame, and what of it is hard lines. */
vec2 gateFrame(vec2 q, float t, float e, float gh, float px) {
  float hw = 0.086 + 0.01 * e;
  const float th = 0.008;
  const float ch = 0.024;
  vec2 a = abs(q);
  float s = sdChamfer(q, hw, gh, ch);

  float lip = crispLine(abs(s + th), 0.75 * px, px);
  float edge = 0.52 * crispLine(abs(s - th), 0.75 * px, px);
  float fill = 0.34 * (1.0 - smoothstep(-px, px, abs(s) - th));
  float inner = 0.42 * crispLine(abs(sdChamfer(q, 0.8 * hw, 0.86 * gh, 0.82 * ch)), 0.6 * px, px);

  vec2 corner = vec2(hw, gh) + th + 0.012;
  float arms = min(
    segDist(a, corner, corner - vec2(0.62 * hw, 0)),
    segDist(a, corner, corner - vec2(0, 1.26 * hw))
  );
  float brackets = 1.22 * crispLine(arms, 0.62 * px, px);

  float span = gh - 0.05;
  float row = abs(fract(5.0 * a.y / span) - 0.5) * span / 5.0;
  float x1 = hw - th;
  float x0 = x1 - 0.24 * hw;
  float ticks = 0.18 * crispLine(row, 0.5 * px, px) * smoothstep(x0 - px, x0 + px, a.x)
    * (1.0 - smoothstep(x1 - px, x1 + px, a.x)) * (1.0 - smoothstep(span - 0.03, span, a.y));

  float ripple = 0.5 + 0.5 * sin(58.0 * q.y + 7.0 * fbm(vec2(2.2 * q.y, 0.42 * t)) - 2.2 * t);
  float veil = (1.0 - smoothstep(-px, px, s + th)) * (1.0 - smoothstep(0.0, hw, a.x)) * (0.24 + 0.76 * ripple);
  float sweepY = (q.y - 0.82 * gh * sin(0.33 * t)) / (0.2 * gh);
  float sweep = exp(-sweepY * sweepY);
  float halo = exp(-28.0 * max(abs(s) - th, 0.0));
  float breath = 0.9 + 0.1 * sin(0.62 * t);

  float hard = (lip * (1.0 + 0.55 * sweep) + edge + inner * (1.0 + 0.6 * sweep) + fill + brackets + ticks) * breath;
  float soft = veil * (0.34 + 0.66 * sweep) * mix(0.3, 0.58, uLit) + halo * mix(0.09, 0.24, uLit);
  return vec2(hard + soft, hard);
}

/** Presses widths together around the gate: what moves evenly in it rushes in, slows down at the gate, and flies apart. */
float gateFold(float dx) {
  return sign(dx) * log(1.0 + 9.0 * abs(dx)) / 9.0;
}

/** The grains that fall through the gate: dashes before it, dots behind it. */
float gateCurtain(vec2 p, vec2 q, float t, float e, float reach, float shape) {
  vec2 cell = vec2(46.0 * gateFold(q.x) - 3.6 * t, 26.0 * q.y);
  float h = hash21(mod(floor(cell), vec2(241, 61)));
  float j1 = fract(71.3 * h);
  float j2 = fract(43.7 * j1);
  vec2 away = fract(cell) - 0.5 - (vec2(j1, j2) - 0.5) * 0.64;
  float morph = smoothstep(-0.17, 0.09, q.x);
  float r = length(vec2(away.x / 46.0 * (1.0 + 9.0 * abs(q.x)) / mix(3.6, 1.0, morph), away.y / 26.0));
  float grain = (band(r, 0.00001 + 0.000007 * e) + band(r, 0.00009) * mix(0.035, 0.075, uLit))
    * step(0.38, h) * mix(0.52, 1.0, morph);
  float core = 1.0 - smoothstep(0.0, 0.11, abs(q.x));
  float light = 0.34 + 1.02 * flowWave(flowPhase(p.x, t) + 0.42 * j2, 2.4);
  return grain * shape * light * (0.16 + reach + 1.45 * core);
}

/** All light of the gate, and what of it is hard lines. */
vec2 voiceGate(vec2 p, float t, float e, float gateX, float px) {
  vec2 q = p - vec2(gateX, 0);
  float gw = 0.46 + 0.06 * e;
  float reach = 1.0 - smoothstep(0.26, 0.6, abs(q.x));
  float shape = 1.0 - smoothstep(0.56 * gw, 1.04 * gw, abs(q.y));
  float curtain = reach > 0.002 && shape > 0.002 ? gateCurtain(p, q, t, e, reach, shape) : 0.0;

  float haze = exp(-3.4 * abs(q.x)) * (1.0 - smoothstep(0.0, 1.3 * gw, abs(q.y)));
  float throat = band(length(q * vec2(1.5, 0.66)), 0.0058) * (1.0 - smoothstep(0.0, 0.62, abs(q.y)));
  float motes = 0.0;
  for (int i = 0; i < 5; i++) {
    float hm = hash11(4.3 * float(i) + 2.0);
    float travel = fract(t * (0.17 + 0.08 * hm) + hm);
    float x = mix(-0.54, 0.46, travel);
    vec2 place = vec2(x, 0.6 * (hm - 0.5) * (1.0 - 0.55 * travel));
    motes += band(distance(q, place), 0.00016) * (0.3 + 0.8 * (1.0 - smoothstep(0.0, 0.42, abs(x))));
  }

  float gh = 1.2 * gw;
  vec2 frame = abs(q.x) < 0.26 && abs(q.y) < gh + 0.22 ? gateFrame(q, t, e, gh, px) : vec2(0);
  float near = uPointer.z * (1.0 - smoothstep(0.0, 0.55, abs(uPointer.x - gateX)));
  frame *= 1.0 + 0.3 * near;
  float body = curtain * (1.0 + 0.45 * near) + haze * mix(0.028, 0.11, uLit) + throat * mix(0.09, 0.28, uLit)
    + motes * mix(0.72, 1.0, uLit) + frame.x;
  return vec2(body, frame.y) * (0.88 + 0.28 * uPulse);
}

/** A few large motes over everything, so that the three parts read as one stream. */
float voiceDust(vec2 p, float t, float gateX, float cardEdge) {
  vec2 cell = 5.2 * (p - vec2(0.045 * t, 0));
  float ch = hash21(mod(floor(cell), vec2(251, 53)));
  float cj = fract(71.3 * ch);
  vec2 offset = (vec2(cj, fract(43.7 * cj)) - 0.5) * 0.5;
  offset.y += 0.1 * sin(t * (0.35 + 0.7 * ch) + TAU * ch);
  float speck = band(length(fract(cell) - 0.5 - offset), 0.00125) * step(0.62, ch);
  float lean = 0.25 + 0.75 * smoothstep(gateX - 0.55, gateX + 0.85, p.x);
  float intoCard = 1.0 - smoothstep(cardEdge - 0.08, cardEdge + 0.18, p.x);
  float fade = 1.0 - smoothstep(0.35, 1.05, abs(p.y));
  float centre = 0.16 * sin(4.2 * (p.x - gateX) - 0.9 * t + TAU * ch);
  float stream = 1.0 - smoothstep(0.1, 0.52, abs(p.y - centre));
  float ride = 0.28 + flowWave(flowPhase(p.x, t) + 0.9 * cj, 2.6);
  return speck * lean * intoCard * fade * stream * ride * (0.25 + 0.34 * cj) * mix(0.58, 1.0, uLit);
}

/** Its light, and what of it is warm, hard lines, and dots. */
vec4 formVoice(vec2 p, float t, float e) {
  float gateX = uStage.x;
  float cardEdge = uStage.y;
  float px = pxUnit();
  vec2 bands = p.x < gateX + 0.012 ? voiceBands(p, t, e, gateX) : vec2(0);
  vec3 tree = p.x > gateX - 0.006 && p.x < cardEdge + 0.12 ? voiceTree(p, t, gateX, cardEdge, px) : vec3(0);
  vec2 gate = voiceGate(p, t, e, gateX, px);
  float energy = bands.x + tree.x + tree.y + tree.z + gate.x + voiceDust(p, t, gateX, cardEdge);
  return vec4(energy, bands.y + tree.z, tree.x + gate.y, tree.y);
}
#endif
