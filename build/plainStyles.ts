import postcss, { type AtRule, type Container, type Rule } from 'postcss'
import parseValue from 'postcss-value-parser'
import type { Plugin } from 'vite'

/** Matches web views up to version 110. `lab` came in 111, together with `color-mix`; `dvh` (108) and `lh` (109) came earlier. */
const IS_OLD = 'not (color:lab(0 0 0))'
/** Tailwind puts its own `color-mix` values into this condition, after a plain value without transparency. */
const TAILWIND_GUARD = /^\(color:\s*color-mix\(/
const GROUP = /^(layer|media|supports|container|starting-style)$/
const { comma, space } = postcss.list

/** `--kv-brand--rgb` contains the red, green and blue of `--kv-brand`, because old web views can't make a variable's colour transparent. */
const channelsName = (name: string) => `${name}--rgb`

/** A colour's red, green and blue in the format of `rgb(… / 50%)`. */
function channelsOf(color: string): string | undefined {
  const hex = /^#([\da-f]{3,8})$/i.exec(color)?.[1]
  if (hex) {
    const long = hex.length < 6 ? hex.replace(/./g, '$&$&') : hex
    return [0, 2, 4].map((at) => Number.parseInt(long.slice(at, at + 2), 16)).join(' ')
  }
  const name = /^var\((--[\w-]+)/.exec(color)?.[1]
  if (name) return `var(${channelsName(name)},127 127 127)`
  return { white: '255 255 255', black: '0 0 0' }[color] ?? /^rgb\((.+?)\/[^/]*\)$/.exec(color)?.[1]?.trim()
}

/**
 * Replaces the content of a `color-mix`. A mix with `transparent` keeps its colour and transparency. Of two colours, the one with the
 * larger share is used.
 */
function plainMix(inside: string): string {
  const [, first = '', second = ''] = comma(inside)
  const [color = '', share = '50%'] = space(first)
  const [other = '', otherShare] = space(second)
  if (other === 'transparent') return `rgb(${channelsOf(color) ?? '127 127 127'} / ${share})`
  const isFirst = otherShare && !first.includes('%') ? Number.parseFloat(otherShare) <= 50 : !(Number.parseFloat(share) < 50)
  return isFirst ? color : other
}

function plainValue(value: string): string {
  if (!/color-mix\(|dvh|dvw|lh/.test(value)) return value
  const parsed = parseValue(value)
  // Inner functions come first.
  parsed.walk((node) => {
    if (node.type === 'function' && node.value === 'color-mix')
      Object.assign(node, { type: 'word', value: plainMix(parseValue.stringify(node.nodes)) })
    else if (node.type === 'word')
      node.value = node.value.replace(/^([\d.]+)(dvh|dvw|lh)$/, (_, size, unit) =>
        unit === 'lh' ? `${size * 1.6}em` : `${size}${unit.slice(1)}`,
      )
  }, true)
  return parsed.toString()
}

/** Reduces a rule to the plain forms of the declarations that need one, and to the channels of the variables in `needed`. */
function reduceRule(rule: Rule | AtRule, needed: ReadonlySet<string>): void {
  rule.walkDecls((declaration) => {
    const { prop, value } = declaration
    const plain = plainValue(value)
    const channels = needed.has(prop) && channelsOf(plain)
    if (channels) declaration.before({ prop: channelsName(prop), value: channels })
    if (plain === value) declaration.remove()
    else declaration.value = plain
  })
  rule.walk((inner) => {
    if ('nodes' in inner && !inner.nodes?.length) inner.remove()
  })
}

/** Adds the plain form after each rule that needs one. */
function addPlain(rules: Container, needed: ReadonlySet<string>): void {
  for (const rule of [...(rules.nodes ?? [])]) {
    if (rule.type !== 'rule' && rule.type !== 'atrule') continue
    const name = rule.type === 'atrule' ? rule.name : ''
    const guards = rule.type === 'atrule' && TAILWIND_GUARD.test(rule.params)
    if (GROUP.test(name) && !guards) {
      addPlain(rule, needed)
      continue
    }
    const plain = rule.clone()
    if (name === 'keyframes') {
      // An animation can't contain a condition, so the whole of it is repeated.
      plain.walkDecls((step) => {
        step.value = plainValue(step.value)
      })
      if (String(plain) === String(rule)) continue
    } else reduceRule(plain, needed)
    if (!plain.nodes?.length) continue
    const raws = { between: '', after: '' }
    rule.after(postcss.atRule({ name: 'supports', params: IS_OLD, nodes: guards ? plain.nodes : [plain], raws }))
  }
}

/**
 * Adds a plain form after each rule that web views before version 111 can't read. Newer ones skip it. Why not Lightning CSS: it can't mix the
 * colours of variables, and leaves `dvh` and `lh` as they are.
 */
export function addPlainStyles(sheets: readonly string[]): string[] {
  const all = sheets.join('\n')
  const needed = new Set([...all.matchAll(/color-mix\(in \w+,\s*var\((--[\w-]+)[^;{}]*?transparent/g)].map(([, name]) => name!))
  // A variable may refer to another one.
  for (const name of needed) for (const [, other] of all.matchAll(new RegExp(`[;{]${name}:\\s*var\\((--[\\w-]+)`, 'g'))) needed.add(other!)
  return sheets.map((css) => {
    const root = postcss.parse(css)
    addPlain(root, needed)
    return root.toString()
  })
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
