/** Photos as people take them: the face is rarely in the middle. They are drawn, but reach the app as uploaded files. */

/** No other shape has the colour of the faces, except in the white and the dark photo. So a test can look for it. */
const SKIN = '#d99a6c'

const rect = (x: number, y: number, width: number, height: number, fill: string, rx = 0) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${rx}" fill="${fill}"/>`
const circle = (x: number, y: number, r: number, fill: string) => `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"/>`

const photo = (width: number, height: number, ground: string, ...shapes: string[]) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${rect(0, 0, width, height, ground)}${shapes.join('')}</svg>`

const face = (x: number, y: number, r: number, hair = '#3b2a25', skin = SKIN) =>
  circle(x, y - r * 0.22, r * 1.12, hair) +
  circle(x, y, r, skin) +
  circle(x - r * 0.36, y - r * 0.05, r * 0.1, '#1d1716') +
  circle(x + r * 0.36, y - r * 0.05, r * 0.1, '#1d1716') +
  `<path d="M${x - r * 0.35} ${y + r * 0.38}q${r * 0.35} ${r * 0.34} ${r * 0.7} 0" fill="none" stroke="#7c2f2f" stroke-width="${r * 0.09}"/>`

/** From head to toe, seven and a half heads tall. `y` is the middle of the face. */
const figure = (x: number, y: number, r: number, shirt: string, trousers = '#2c3550', hair?: string, skin?: string) =>
  rect(x - r * 1.5, y + r * 1.1, r * 3, r * 5.4, shirt, r * 0.8) +
  rect(x - r * 1.2, y + r * 5.6, r * 1.05, r * 7.6, trousers, r * 0.3) +
  rect(x + r * 0.15, y + r * 5.6, r * 1.05, r * 7.6, trousers, r * 0.3) +
  face(x, y, r, hair, skin)

const SHIRTS = ['#b8433f', '#3f7fb8', '#4f9a5c', '#c79a2e', '#7d55a8', '#3a9c98', '#c7659a', '#5b6475']

const LINES = [
  'Gate change',
  'Flight KV 204 to Shiraz',
  'New gate: 17',
  'Boarding 18:45',
  'پرواز شیراز',
  'خروجی جدید: ۱۷',
  'Please be at the gate',
  '20 minutes earlier.',
]

export const SNAPSHOTS = {
  /** 9:16, with the head in the upper fifth. */
  standing: photo(
    900,
    1600,
    '#a9cbe0',
    rect(0, 1180, 900, 420, '#8f9a86'),
    rect(40, 420, 250, 760, '#c9b79f'),
    rect(620, 300, 240, 880, '#b39b84'),
    figure(450, 190, 94, SHIRTS[0]!),
  ),
  /** 3:4, with the face at the side. */
  selfie: photo(
    1200,
    1600,
    '#8fc3d6',
    rect(0, 900, 1200, 700, '#3f88a3'),
    circle(980, 300, 110, '#ffe9a8'),
    rect(-120, 1050, 640, 600, SHIRTS[3]!, 180),
    face(205, 800, 270),
  ),
  /** 16:9, with eight people. */
  group: photo(
    1920,
    1080,
    '#dfe7c9',
    rect(0, 640, 1920, 440, '#7fa05f'),
    ...SHIRTS.map((shirt, k) => figure(190 + k * 220, k % 2 ? 420 : 480, 44, shirt)),
  ),
  /** 9:16, with text from edge to edge. */
  screenshot: photo(
    1080,
    1920,
    '#ffffff',
    rect(0, 0, 1080, 90, '#e8eaf0'),
    ...LINES.map(
      (line, k) =>
        `<text x="540" y="${290 + k * 200}" font-family="sans-serif" font-size="94" text-anchor="middle" fill="#16181d">${line}</text>`,
    ),
  ),
  /** 1:1 and nearly white. */
  white: photo(1200, 1200, '#ffffff', rect(0, 900, 1200, 300, '#fbfcfd'), figure(600, 420, 60, '#f4f6f8', '#eef1f4', '#efe6d8', '#fbe9dc')),
  /** 4:3 and nearly black. */
  dark: photo(1600, 1200, '#050507', circle(1250, 180, 26, '#2b2b22'), figure(820, 430, 64, '#0c0c12', '#09090d', '#08070a', '#1d1511')),
}
export type Snapshot = keyof typeof SNAPSHOTS
