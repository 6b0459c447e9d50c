import { rootTheme } from '../rootTheme'

/** Maps the name of a fill or stroke in an animation file to the CSS variable with its colour. */
export type LottieColors = Record<string, string>

const THEME_COLORS: LottieColors = Object.fromEntries(
  ['brand', 'brand-strong', 'info', 'gold', 'live', 'danger', 'ink', 'surface', 'surface-2'].map((token) => [token, `--kv-${token}`]),
)

type Rgb = [red: number, green: number, blue: number]

/** The components from 0 to 1. Null for a colour that isn't in hex. */
function parseHex(text: string): Rgb | null {
  let hex = text.trim().replace(/^#/, '')
  if (/^[\da-f]{3}$/i.test(hex)) hex = hex.replace(/./g, '$&$&')
  if (!/^[\da-f]{6}/i.test(hex)) return null
  return [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255) as Rgb
}

interface Paint {
  ty: 'fl' | 'st'
  nm: string
  c: { a: 0; k: number[] }
}
const isPaint = (part: Partial<Paint>): part is Paint =>
  (part.ty === 'fl' || part.ty === 'st') && typeof part.nm === 'string' && part.c?.a === 0 && Array.isArray(part.c.k)

function recolorPart(part: unknown, colors: ReadonlyMap<string, Rgb>): void {
  if (!part || typeof part !== 'object') return
  if (isPaint(part)) {
    const color = colors.get(part.nm.replace(/^color\./, ''))
    if (color) part.c.k = [...color, part.c.k[3] ?? 1]
  }
  for (const inner of Object.values(part)) recolorPart(inner, colors)
}

/** A copy of the animation in the colours that apply to the element. Returns the animation itself if none of them is known. */
export function recolor<Data extends object>(data: Data, tokens: LottieColors, element: Element): Data {
  const style = getComputedStyle(element)
  const colors = new Map<string, Rgb>()
  for (const [token, variable] of Object.entries(tokens)) {
    const color = parseHex(style.getPropertyValue(variable))
    if (color) colors.set(token, color)
  }
  if (!colors.size) return data
  const copy = structuredClone(data)
  recolorPart(copy, colors)
  return copy
}

/** Lists show the same animation many times. The copies are valid for one theme. */
let copies = new WeakMap<object, object>()
let copiedFor: string | undefined

/** The animation in the colours of the theme, which the caller can override. */
export function inThemeColors<Data extends object>(data: Data, overrides?: LottieColors): Data {
  const root = document.documentElement
  if (overrides) return recolor(data, { ...THEME_COLORS, ...overrides }, root)
  if (copiedFor !== rootTheme()) {
    copies = new WeakMap()
    copiedFor = rootTheme()
  }
  let copy = copies.get(data) as Data | undefined
  if (!copy) {
    copy = recolor(data, THEME_COLORS, root)
    copies.set(data, copy)
  }
  return copy
}
