/** A square that turns once in two seconds, encoded as a Rive file: each object's type, then its properties with their values, then 0. */
export function turningSquare(): string {
  const float = (value: number) => [...new Uint8Array(new Float32Array([value]).buffer)]
  const color = (argb: number) => [...new Uint8Array(new Uint32Array([argb]).buffer)]
  const text = (value: string) => [value.length, ...new TextEncoder().encode(value)]
  const key = (frame: number, turn: number) => [30, 67, frame, 68, 1, 70, ...float(turn), 0]
  const bytes = [
    [...new TextEncoder().encode('RIVE'), 7, 0, 0, 0],
    [23, 0], // backboard
    [1, 7, ...float(100), 8, ...float(100), 0], // artboard: object 0
    [3, 5, 0, 13, ...float(50), 14, ...float(50), 0], // shape: object 1, centred
    [7, 5, 1, 20, ...float(56), 21, ...float(56), 31, ...float(14), 0], // rectangle with round corners
    [20, 5, 1, 0], // fill: object 3
    [18, 5, 3, 37, ...color(0xff8b6cff), 0], // its colour
    [31, 55, ...text('turn'), 56, 60, 57, 120, 59, 1, 0], // 120 frames at 60 per second, looped
    [25, 51, 1, 0], // of the shape
    [26, 53, 15, 0], // its rotation
    key(0, 0),
    key(120, 2 * Math.PI),
  ].flat()
  return URL.createObjectURL(new Blob([new Uint8Array(bytes)]))
}
