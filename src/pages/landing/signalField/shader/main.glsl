// Adds up the forms that show, and turns their light into a colour that suits the page.

/** Two neighbours always add up to 1. */
float weight(float form, float index) {
  return 1.0 - smoothstep(0.0, 1.0, abs(form - index));
}

void main() {
  vec2 p = (gl_FragCoord.xy - 0.5 * uResolution) / (0.5 * uResolution.y);
  float t = uTime;
  float e = clamp(uIntensity, 0.0, 1.0);

  // The pointer pushes the field aside.
  vec2 away = p - uPointer.xy;
  float pointerDistance = length(away) + 0.0004;
  float grab = uPointer.z * exp(-3.2 * pointerDistance);
  p += 0.1 * grab * away / pointerDistance;

  // Weights are the same for all pixels, so no pixel waits for another's branch.
  float wave = weight(uForm, 0.0);
  float voice = weight(uForm, 1.0);
  float grid = weight(uForm, 2.0);
  float orbit = weight(uForm, 3.0);
  float collapse = weight(uForm, 4.0);
  float energy = 0.0;
  vec3 hues = vec3(0);
  float crisp = 0.0;
  if (wave > 0.002) energy += wave * formWave(p, t, e);
#ifdef WITH_VOICE
  if (voice > 0.002) {
    vec4 parts = voice * formVoice(p, t, e);
    energy += parts.x;
    hues = parts.yzw;
  }
#endif
  if (grid > 0.002) energy += grid * formGrid(p, t, e);
  if (orbit > 0.002) energy += orbit * formOrbit(p, t, e);
  if (collapse > 0.002) {
    crisp = collapse * formCollapse(p, t, e);
    energy += crisp;
  }

  float whole = max(energy, 0.0015);
  vec3 shares = clamp(hues / whole, 0.0, 1.0);
  float warmShare = shares.x;
  float coolShare = shares.y;
  float leafShare = shares.z;
  float collapseShare = clamp(crisp / whole, 0.0, 1.0);
  float crispShare = max(max(coolShare, leafShare), collapseShare);

  energy = energy * (0.45 + 0.85 * e) + 0.35 * grab;
  float ring = 5.0 * (length(p) - 1.7 * (1.0 - uPulse));
  energy += 0.9 * uPulse * exp(-ring * ring);

  // The order lets the warm accent win over the dots, and these over the lines.
  vec3 tint = mix(uSignalA, uSignalB, smoothstep(0.0, 2.0, uForm));
  tint = mix(tint, uSignalC, smoothstep(2.0, 4.0, uForm));
  tint = mix(tint, uGridTint, 0.55 * grid);
  tint = mix(tint, uSignalA, 0.72 * leafShare);
  tint = mix(tint, uSignalB, 0.86 * coolShare);
  float warm = smoothstep(0.05, 0.38, warmShare);
  tint = mix(tint, uWarn, 0.92 * warm);
  tint = mix(tint, uGlow, 0.9 * collapseShare * (1.0 - uLit));

  float glow = smoothstep(0.0, 1.4, energy);
  float vignette = 1.0 - smoothstep(0.35, 2.4, length(p * vec2(0.55, 1.0)));
  // Hard lines may be opaque; soft light that is would lie there like a slab.
  float amount = 0.8 * energy + 0.4 * glow * glow;
  float alpha = mix(1.0 - exp(-amount), min(amount, 1.0), crispShare) * (0.35 + 0.65 * vignette);
  // On a dark page, more is brighter; on a light one it is the same ink, laid on thicker.
  vec3 light = tint * min(energy, 2.0) + uGlow * glow * glow * glow * 0.75 * (1.0 - 0.75 * warm);
  // What is brighter than the screen turns paler instead of changing its hue.
  float brightest = max(max(light.r, light.g), light.b);
  light = mix(light / max(brightest, 1.0), vec3(1), 0.6 * smoothstep(1.0, 2.8, brightest));
  vec3 ink = mix(tint, uGlow, 0.6 * glow * glow * (1.0 - 0.88 * crispShare));
  alpha *= mix(mix(0.5, 0.94, crispShare), 1.0, uLit);
  fragColor = vec4(clamp(mix(ink, light, uLit), 0.0, 1.0), alpha);
}
