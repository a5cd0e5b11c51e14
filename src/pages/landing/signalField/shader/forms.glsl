// The forms that are one formula: a wave, a grid, orbits, and the line into which all collapses.

float formWave(vec2 p, float t, float e) {
  float n = fbm(vec2(1.1 * p.x + 0.1 * t, 0.07 * t)) - 0.5;
  float y = 0.3 * sin(1.6 * p.x + 0.55 * t) + 0.14 * sin(2.9 * p.x - 0.81 * t) + 0.52 * n;
  float d = abs(p.y - y * (0.45 + 0.75 * e));
  return band(d, 0.004 + 0.01 * e) + 0.45 * band(d, 0.1);
}

/** A floor and a ceiling that stream towards the viewer. */
float formGrid(vec2 p, float t, float e) {
  float y = abs(p.y) + 0.06;
  vec2 g = vec2(1.4 * p.x / y, 1.0 / y + t * (0.25 + 0.4 * e));
  vec2 c = abs(fract(g) - 0.5);
  // Towards the horizon the cells become smaller than a pixel, and would flicker.
  float aa = 1.4 * max(fwidth(g.x), fwidth(g.y)) + 0.004;
  float lines = 1.0 - smoothstep(0.0, aa, min(c.x, c.y));
  float beat = power2(0.5 + 0.5 * sin(1.5 * t + 3.0 * TAU * hash21(floor(g))));
  float nodes = (1.0 - smoothstep(0.0, 3.0 * aa, max(c.x, c.y))) * (0.35 + 0.65 * beat * beat * beat);
  float fade = smoothstep(0.0, 0.16, abs(p.y)) * (1.0 - smoothstep(0.3, 1.15, abs(p.y)));
  return (0.55 * lines + 1.5 * nodes) * fade;
}

float formOrbit(vec2 p, float t, float e) {
  float sum = 0.35 * band(abs(length(p * vec2(0.62, 1.35)) - 0.62), 0.01);
  for (int i = 0; i < 14; i++) {
    float h = hash11(1.37 * float(i) + 0.5);
    vec2 reach = vec2(1.55, 0.72) * (0.18 + 0.78 * h);
    float speed = (0.14 + 0.36 * hash11(2.11 * float(i))) * (i % 2 == 0 ? 1.0 : -1.0);
    float a = speed * t + h * TAU;
    float behind = a - 0.5 * speed;
    sum += band(distance(p, reach * vec2(cos(a), sin(a))), 0.0009 + 0.0016 * e);
    sum += 0.3 * band(distance(p, reach * vec2(cos(behind), sin(behind))), 0.0035);
  }
  return sum;
}

float formCollapse(vec2 p, float t, float e) {
  float d = abs(p.y - 0.012 * (1.0 - e) * sin(1.2 * p.x + 0.5 * t));
  float taper = 1.0 - smoothstep(0.25, 2.2, abs(p.x));
  float line = band(d, 0.00005) + 0.22 * band(d, 0.0016 + 0.0022 * (1.0 - e));
  float r = length(p * vec2(0.9, 1.0));
  float recordingDot = (1.4 * band(r, 0.00022) + 0.42 * band(r, 0.0026)) * (0.4 + 0.6 * e);
  return line * taper + recordingDot;
}
