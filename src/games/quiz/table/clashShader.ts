/**
 * Draws the clash of two coloured fronts, as WebGL source for a vertex and a fragment shader. The
 * first turns corners from -1 to 1 into `at` from 0 to 1; the second centres it again and scales x
 * by `aspect`, which keeps circles round. `progress` drives the scene: the fronts start 0.62 from
 * the centre and meet at `impact`, the flash peaks 0.4 `tick` later, and everything fades out from
 * 0.86 to 1. `time` just turns the rays and stirs the jagged edge. The colour is already
 * multiplied by alpha, so blending must expect that.
 */
export const VERTEX = `
attribute vec2 corner;
varying vec2 at;
void main() {
  at = corner * 0.5 + 0.5;
  gl_Position = vec4(corner, 0.0, 1.0);
}`

/** Two fronts move towards each other, flash where they meet, and leave an expanding ring of rotating rays. */
export const FRAGMENT = `
precision mediump float;
varying vec2 at;
uniform float progress, impact, tick, time, aspect, spokes, seam;
uniform vec3 warm, cool, flash;

float hash(vec2 cell) {
  vec3 p = fract(vec3(cell.xyx) * 0.1031);
  p += dot(p, p.yzx + 33.33);
  return fract((p.x + p.y) * p.z);
}
float noise(vec2 p) {
  vec2 cell = floor(p), f = fract(p), w = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(hash(cell), hash(cell + vec2(1.0, 0.0)), w.x),
    mix(hash(cell + vec2(0.0, 1.0)), hash(cell + vec2(1.0, 1.0)), w.x),
    w.y);
}
/* Like smoothstep, also where it falls. */
float ramp(float a, float b, float x) {
  float t = clamp((x - a) / (b - a), 0.0, 1.0);
  return t * t * (3.0 - 2.0 * t);
}

void main() {
  vec2 p = (at - 0.5) * vec2(aspect, 1.0);
  float r = length(p), angle = atan(p.y, p.x);
  float charge = ramp(0.0, impact, progress);
  float pulse = ramp(impact - 1.6 * tick, impact + 0.4 * tick, progress) * (1.0 - ramp(impact + 0.4 * tick, impact + 4.0 * tick, progress));
  float alive = 1.0 - ramp(impact, impact + 2.0 * tick, progress);
  float leave = ramp(0.80, 1.0, progress), bloom = 1.0 + 2.6 * leave, fade = 1.0 - ramp(0.86, 1.0, progress);

  float beams = pow(0.5 + 0.5 * cos((angle + 0.35 * time) * spokes), 4.0 + 10.0 * leave);
  float after = 1.0 - 0.45 * ramp(impact, impact + 5.0 * tick, progress);
  float collar = ramp(0.34 * bloom, 0.12 * bloom, r) * ramp(0.05, 0.13, r);
  float rays = beams * collar * (0.10 + 0.45 * charge) * after * fade * (1.0 + 0.9 * leave);

  float travel = 0.62 * (1.0 - charge);
  float jag = seam > 0.5 ? noise(vec2(9.0 * p.y, 1.6 * time)) - 0.5 : 0.0;
  float edge = travel + 0.06 * jag * charge;
  float coolFront = ramp(0.10, 0.0, abs(p.x + edge)) * alive, warmFront = ramp(0.10, 0.0, abs(p.x - edge)) * alive;
  float coolBody = ramp(0.34, 0.0, distance(p, vec2(-travel, 0.0))) * 0.55 * alive;
  float warmBody = ramp(0.34, 0.0, distance(p, vec2(travel, 0.0))) * 0.55 * alive;

  float core = ramp(0.16 + 0.28 * pulse, 0.0, r) * pulse;
  float ring = ramp(0.06, 0.0, abs(r - (0.10 + 0.5 * pulse))) * pulse * 0.7;

  float energy = 1.15 * (coolFront + warmFront) + 0.85 * (coolBody + warmBody) + 1.30 * rays + 1.60 * core + 1.30 * ring;
  float cold = coolFront + coolBody, hot = warmFront + warmBody, white = core + ring;
  vec3 hue = (cool * cold + warm * hot + mix(cool, warm, 0.5) * rays + flash * white) / max(0.001, cold + hot + rays + white);
  float alpha = clamp(energy, 0.0, 1.0) * fade;
  gl_FragColor = vec4(hue * alpha, alpha);
}`
