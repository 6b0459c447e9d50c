export const FOG_VERTEX = `
attribute vec2 corner;
varying vec2 at;
void main() {
  at = corner * 0.5 + 0.5;
  gl_Position = vec4(corner, 0.0, 1.0);
}`

/** Drifting clouds with a clear area around a point. */
export const FOG_FRAGMENT = `
precision mediump float;
varying vec2 at;
uniform vec2 size;
uniform vec2 focus;
uniform float seconds;
uniform float cover;
uniform vec3 light;
uniform vec3 shade;
uniform vec3 veil;

float hash(vec2 p) {
  vec3 q = fract(p.xyx * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}
float noise(vec2 p) {
  vec2 i = floor(p);
  vec2 f = p - i;
  vec2 w = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(hash(i), hash(i + vec2(1.0, 0.0)), w.x),
    mix(hash(i + vec2(0.0, 1.0)), hash(i + vec2(1.0, 1.0)), w.x),
    w.y
  );
}
float fbm(vec2 p) {
  float sum = 0.5 * noise(p);
  p = 2.03 * p + vec2(11.3, 7.1);
  sum += 0.25 * noise(p);
  p = 2.03 * p + vec2(11.3, 7.1);
  sum += 0.125 * noise(p);
  return sum * 1.143;
}
void main() {
  float aspect = size.x / max(size.y, 1.0);
  float drift = seconds * 0.016;
  vec2 p = vec2(at.x * aspect, at.y) * 3.1;
  float density = fbm(p + vec2(drift, 0.24 * drift));
  density = 0.7 * density + 0.3 * noise(2.4 * p - vec2(0.62 * drift, 0.15 * drift));
  float away = 1.25 * length(vec2((at.x - focus.x) * aspect, at.y - focus.y));
  float edge = 1.15 - 1.45 * cover;
  float alpha = smoothstep(edge, edge + 0.42, density + 0.62 * away);
  vec3 body = mix(shade, light, smoothstep(0.24, 0.86, density + 0.18 * away));
  gl_FragColor = vec4(mix(body, veil, 0.28 * smoothstep(0.72, 1.0, cover)), alpha);
}`
