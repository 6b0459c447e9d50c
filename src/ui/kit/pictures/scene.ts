/** The colours of the upper sky, its glow and the ground. */
const PALETTES = [
  ['#1b2b4d', '#3f6ea8', '#0b1226'],
  ['#3b2242', '#8a5bb0', '#150b1c'],
  ['#123a3a', '#2f9c85', '#07201d'],
  ['#4a2a20', '#c4703f', '#1a0d09'],
  ['#2d3340', '#7b8698', '#12151c'],
  ['#402a12', '#c9922f', '#160d04'],
] as const

const drawn = new Map<number, string>()

/** The data URL of a small landscape, always the same for a seed. It is shown in place of a picture that doesn't exist yet. */
export function scene(seed: number): string {
  let address = drawn.get(seed)
  if (!address) {
    address = `data:image/svg+xml;utf8,${encodeURIComponent(drawScene(seed))}`
    drawn.set(seed, address)
  }
  return address
}

function drawScene(seed: number): string {
  const [top, glow, ground] = PALETTES[seed % PALETTES.length]!
  const horizon = 52 + ((seed * 7) % 25)
  const sun = 18 + ((seed * 13) % 64)
  const ridge = `0 ${4 * horizon} ${4 * sun} ${4 * horizon - 46} ${4 * sun + 130} ${4 * horizon + 12} 400 ${4 * horizon - 28} 400 400 0 400`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="400" viewBox="0 0 400 400"><defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${glow}"/></linearGradient><radialGradient id="g" cx="${sun}%" cy="${horizon - 6}%" r="42%"><stop stop-color="${glow}" stop-opacity=".85"/><stop offset="1" stop-color="${glow}" stop-opacity="0"/></radialGradient><linearGradient id="d" x2="0" y2="1"><stop stop-color="${ground}" stop-opacity="0"/><stop offset="1" stop-color="${ground}"/></linearGradient></defs><path fill="url(#s)" d="M0 0h400v400H0z"/><path fill="url(#g)" d="M0 0h400v400H0z"/><polygon fill="${ground}" opacity=".55" points="${ridge}"/><path fill="url(#d)" d="M0 200h400v200H0z"/></svg>`
}
