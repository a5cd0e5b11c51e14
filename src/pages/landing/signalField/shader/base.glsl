// The landing page's background, worked out for every pixel of every frame. Heights run from -1 at the bottom to 1 at the
// top, widths to the window's aspect ratio. Dividing by zero, smooth steps whose edges are swapped and powers of negative
// numbers have no defined result here: some phones draw black where others draw the picture.
precision highp float;

/** Pixels of the canvas. */
uniform vec2 uResolution;
/** Seconds. */
uniform float uTime;
/** Which form shows, from 0 to 4; between two whole numbers they blend. */
uniform float uForm;
uniform float uIntensity;
uniform float uPulse;
/** Place, and how present it is. */
uniform vec3 uPointer;
uniform vec3 uSignalA;
uniform vec3 uSignalB;
uniform vec3 uSignalC;
uniform vec3 uGlow;
uniform vec3 uGridTint;
uniform vec3 uWarn;
/** 1: light on a dark page; 0: ink on a light one. */
uniform float uLit;

out vec4 fragColor;

const float TAU = 6.2831853;

/** The height of a pixel. */
float pxUnit() {
  return 2.0 / uResolution.y;
}

/** For what may be a hair below zero, which pow() must not be given. */
float power2(float x) {
  return x * x;
}

float hash11(float n) {
  return fract(sin(127.1 * n) * 43758.5453);
}

float hash21(vec2 q) {
  return fract(sin(127.1 * q.x + 311.7 * q.y) * 43758.5453);
}

float vnoise(vec2 q) {
  vec2 i = floor(q);
  vec2 f = fract(q);
  vec2 u = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(hash21(i), hash21(i + vec2(1, 0)), u.x),
    mix(hash21(i + vec2(0, 1)), hash21(i + vec2(1, 1)), u.x),
    u.y
  );
}

float fbm(vec2 q) {
  return 0.5 * vnoise(q) + 0.25 * vnoise(2.03 * q) + 0.125 * vnoise(2.03 * 2.03 * q);
}

/** A soft light: 1 at distance 0, half at the root of w, and a long tail. */
float band(float d, float w) {
  return w / (d * d + w);
}

/** A hard line, smoothed over one pixel. */
float crispLine(float d, float halfWidth, float px) {
  return 1.0 - smoothstep(halfWidth - 0.5 * px, halfWidth + 0.5 * px, d);
}

/** How far along a-b the point nearest to q lies. */
float alongSegment(vec2 q, vec2 a, vec2 b) {
  vec2 way = b - a;
  return clamp(dot(q - a, way) / max(dot(way, way), 1e-6), 0.0, 1.0);
}

float segDist(vec2 q, vec2 a, vec2 b) {
  return distance(q, mix(a, b, alongSegment(q, a, b)));
}

/** The stream that ties the voice, the gate and the graph together; `nodeGraph.ts` has the same two. */
float flowPhase(float x, float t) {
  return 0.5 * t - 0.8 * x;
}

float flowWave(float phase, float tail) {
  float f = fract(phase);
  return smoothstep(0.0, 0.06, f) * pow(1.0 - f, tail);
}
