import type { Plugin } from 'vite'

/** Matches web views up to version 110. `lab` came in 111, together with `color-mix`; `dvh` (108) and `lh` (109) came earlier. */
const IS_OLD = '@supports not (color:lab(0 0 0))'
/** Tailwind puts its own `color-mix` values into this rule, after a plain value without transparency. */
const TAILWIND_GUARD = /^@supports\s*\(color:\s*color-mix\(/
const GROUP = /^@(layer|media|supports|container|starting-style)\b/
const NEWER = /color-mix\(|[\d.](dvh|dvw|lh)\b/

/** Splits at a separator, but not inside brackets or quotes. */
function split(text: string, separator: string): string[] {
  const parts = ['']
  let depth = 0
  let quote = ''
  for (const char of text) {
    if (quote) quote = char === quote ? '' : quote
    else if (char === '"' || char === "'") quote = char
    else if (char === '(') depth++
    else if (char === ')') depth--
    if (char === separator && !depth && !quote) parts.push('')
    else parts[parts.length - 1] += char
  }
  return parts.map((part) => part.trim()).filter(Boolean)
}

/** The index after the bracket that closes the one at `open`. */
function closeOf(text: string, open: number): number {
  let at = open + 1
  for (let depth = 1; depth && at < text.length; at++) depth += /[({]/.test(text[at]!) ? 1 : /[)}]/.test(text[at]!) ? -1 : 0
  return at
}

/** `--kv-brand--rgb` contains the red, green and blue of `--kv-brand`, because old web views can't make a variable's colour transparent. */
const channelsName = (name: string) => `${name}--rgb`

/** A colour's red, green and blue in the format of `rgb(… / 50%)`. */
function channelsOf(colour: string): string | undefined {
  const hex = /^#([\da-f]{3,8})$/i.exec(colour)?.[1]
  if (hex) {
    const long = hex.length < 6 ? hex.replace(/./g, '$&$&') : hex
    return [0, 2, 4].map((at) => Number.parseInt(long.slice(at, at + 2), 16)).join(' ')
  }
  const name = /^var\((--[\w-]+)/.exec(colour)?.[1]
  if (name) return `var(${channelsName(name)},127 127 127)`
  return { white: '255 255 255', black: '0 0 0' }[colour] ?? /^rgb\((.+?)\/[^/]*\)$/.exec(colour)?.[1]?.trim()
}

/**
 * Replaces a `color-mix`. A mix with `transparent` keeps its colour and transparency. Of two colours, the one with the larger share is
 * used.
 */
function plainMix(inside: string): string {
  const [, first = '', second = ''] = split(inside, ',')
  const [colour = '', share = '50%'] = split(first, ' ')
  const [other = '', otherShare] = split(second, ' ')
  if (other === 'transparent') return `rgb(${channelsOf(colour) ?? '127 127 127'} / ${share})`
  const isFirst = otherShare && !first.includes('%') ? Number.parseFloat(otherShare) <= 50 : !(Number.parseFloat(share) < 50)
  return isFirst ? colour : other
}

function plainValue(value: string): string {
  const at = value.lastIndexOf('color-mix(')
  if (at < 0)
    return value.replace(/([\d.]+)(dvh|dvw|lh)\b/g, (_, size, unit) => (unit === 'lh' ? `${size * 1.6}em` : `${size}${unit.slice(1)}`))
  const end = closeOf(value, at + 'color-mix'.length)
  return plainValue(value.slice(0, at) + plainMix(value.slice(at + 'color-mix('.length, end - 1)) + value.slice(end))
}

/** The plain forms of the declarations that need one, and the channels of the variables in `needed`. */
function plainDeclarations(body: string, needed: ReadonlySet<string>): string {
  return split(body, ';')
    .flatMap((declaration) => {
      const colon = declaration.indexOf(':')
      const [name, value] = [declaration.slice(0, colon), declaration.slice(colon + 1).trim()]
      const plain = plainValue(value)
      const channels = needed.has(name) && channelsOf(plain)
      return [...(plain === value ? [] : [`${name}:${plain}`]), ...(channels ? [`${channelsName(name)}:${channels}`] : [])]
    })
    .join(';')
}

interface Piece {
  text: string
  head: string
  /** The content between a block's braces. */
  body?: string
}
function piecesOf(css: string): Piece[] {
  const pieces: Piece[] = []
  for (let at = 0; at < css.length; ) {
    const open = css.indexOf('{', at)
    const end = css.indexOf(';', at)
    const isBlock = open >= 0 && (end < 0 || open < end)
    const next = isBlock ? closeOf(css, open) : end < 0 ? css.length : end + 1
    const text = css.slice(at, next)
    pieces.push(isBlock ? { text, head: css.slice(at, open).trim(), body: css.slice(open + 1, next - 1) } : { text, head: '' })
    at = next
  }
  return pieces
}

/** Only the plain forms, each in a rule with its original selector. */
const onlyPlain = (css: string, needed: ReadonlySet<string>): string =>
  piecesOf(css)
    .map(({ head, body = '' }) => {
      const plain = body.includes('{') ? onlyPlain(body, needed) : plainDeclarations(body, needed)
      return plain && `${head}{${plain}}`
    })
    .join('')

function withPlain(css: string, needed: ReadonlySet<string>): string {
  return piecesOf(css)
    .map(({ text, head, body }) => {
      if (body === undefined || head.startsWith('@property') || head.startsWith('@font-face')) return text
      if (GROUP.test(head) && !TAILWIND_GUARD.test(head)) return `${head}{${withPlain(body, needed)}}`
      // Keyframes can't contain a condition, so the whole animation is repeated.
      const plain = head.startsWith('@keyframes')
        ? NEWER.test(body) && `${head}{${body.replace(/\{([^{}]*)\}/g, (_, step) => `{${split(step, ';').map(plainValue).join(';')}}`)}}`
        : onlyPlain(TAILWIND_GUARD.test(head) ? body : text, needed)
      return plain ? `${text}${IS_OLD}{${plain}}` : text
    })
    .join('')
}

/** Adds a plain form after each rule that web views before version 111 can't read. Newer ones skip it. */
export function addPlainStyles(sheets: readonly string[]): string[] {
  const all = sheets.join('\n')
  const needed = new Set([...all.matchAll(/color-mix\(in \w+,\s*var\((--[\w-]+)[^;{}]*?transparent/g)].map(([, name]) => name!))
  // A variable may refer to another one.
  for (const name of needed) for (const [, other] of all.matchAll(new RegExp(`[;{]${name}:\\s*var\\((--[\\w-]+)`, 'g'))) needed.add(other!)
  return sheets.map((css) => withPlain(css, needed))
}

export function plainStyles(): Plugin {
  return {
    name: 'kivora-plain-styles',
    apply: 'build',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const sheets = Object.values(bundle).flatMap((file) => (file.type === 'asset' && file.fileName.endsWith('.css') ? [file] : []))
        const plain = addPlainStyles(sheets.map(({ source }) => String(source)))
        for (const [k, sheet] of sheets.entries()) sheet.source = plain[k]!
      },
    },
  }
}
