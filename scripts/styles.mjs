// Checks that stylesheets don't affect each other, because a user who has visited two screens has loaded the styles of both. A class that a
// stylesheet styles by itself belongs to it; others may only use it together with one of theirs (`.bento .photo`). States (`is-open`,
// `data-theme`) belong to nobody. Keyframes and page-wide variables also belong to one stylesheet. Those with page-wide variables must be part
// of the start. Layouts for landscape all start at the same size. What shows only during an animation must also be visible with reduced
// motion.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import postcss from 'postcss'

/** This stylesheet styles the page itself. */
const GROUND = join('src', 'ui', 'theme.css')
const STATE = /^\.is-|^data-(theme|perf|state)$/
function namesIn(selector) {
  const names = selector.replace(/:not\([^)]*\)|"[^"]*"/g, '').match(/\.[a-z][\w-]*|(?<=\[)data-[\w-]+/gi)
  return [...new Set(names)].filter((name) => !STATE.test(name))
}
/** The selectors of a block, including those of its parents. */
function selectorsOf({ parent, selectors, name, params }) {
  if (!parent) return ['']
  const own = selectors ?? [name === 'utility' ? `.${params}` : '']
  return selectorsOf(parent).flatMap((outer) => own.map((inner) => `${outer} ${inner}`.trim()))
}

/** All rules, and the stylesheets that define each name. */
const rules = []
const homes = new Map()
function note(file, rule, names) {
  rules.push({ file, rule, names })
  if (names.length === 1) homes.set(names[0], new Set(homes.get(names[0])).add(file))
}

/** Stylesheets that set variables for the whole page. */
const pageWide = new Set()

/** Keyframes at whose end the element is invisible, with the classes that use them once. */
const vanishing = new Map()
/** Classes with a rule of their own for reduced motion. */
const calmed = new Set()
/** Keyframes of elements that are only decoration, or that have just been removed. With reduced motion, nobody misses them. */
const DECORATION = new Set(
  `boost-visitor burst-bit burst-bloom burst-ring burst-wave end-coin-y entrance-bit entrance-ring face-burst fm-glow fm-paper ludo-shard
  ludo-shock radar-spread radar-turn reel-wave bloom compose-flash chess-taken quiz-digit-out quiz-part screen-closes`.split(/\s+/),
)

const sources = readdirSync('src', { recursive: true })
const files = sources.filter((file) => file.endsWith('.css')).map((file) => join('src', file))
const sheets = files.map((file) => [file, postcss.parse(readFileSync(file, 'utf8'))])

for (const [file, sheet] of sheets) {
  sheet.walkAtRules(/^(keyframes|property)$/, (block) => {
    const head = `@${block.name} ${block.params}`
    note(file, head, [head])
    const end = block.nodes.findLast(({ selectors }) => selectors?.some((at) => at === 'to' || at === '100%'))
    if (/opacity: 0(?![.\d])|scale[XY]?\(0\)/.test(end)) vanishing.set(block.params, new Set())
    // What follows is about elements.
    block.remove()
  })
  sheet.walkAtRules('media', (block) => {
    if (block.params === '(prefers-reduced-motion: reduce)')
      block.walkRules(({ selector }) => {
        for (const name of namesIn(selector)) calmed.add(name)
      })
  })
}
for (const [file, sheet] of sheets) {
  const noteNamed = (block) => {
    for (const selector of selectorsOf(block)) if (namesIn(selector).length) note(file, selector, namesIn(selector))
  }
  sheet.walkRules(noteNamed)
  sheet.walkAtRules('utility', noteNamed)
  sheet.walkDecls(({ parent, prop, value, variable }) => {
    const selectors = selectorsOf(parent)
    const animation = /^animation(-name)?$/.test(prop) && value.match(/[\w-]+/)[0]
    // An endless animation runs once with reduced motion, and then the element looks as without it.
    if (animation && value.includes('infinite')) vanishing.delete(animation)
    else if (animation) for (const selector of selectors) vanishing.get(animation)?.add(namesIn(selector).at(-1))
    for (const selector of selectors.filter((each) => !namesIn(each).length)) {
      if (variable) pageWide.add(file)
      note(file, ...(variable ? [prop, [prop]] : [selector, []]))
    }
  })
}

const faults = new Set()
/** A split screen can be wider than high and still narrow. */
for (const file of files)
  if (readFileSync(file, 'utf8').includes('(orientation:'))
    faults.add(`${file} asks for the orientation: use LANDSCAPE of core/device/mediaQueries, which is false in a narrow split screen`)
for (const { file, rule, names } of rules) {
  const others = names.map((name) => [...(homes.get(name) ?? [])].filter((home) => home !== file))
  if (file === GROUND || others.some((homes) => !homes.length)) continue
  const why = names.length
    ? `${names.join(' ')} belongs to ${[...new Set(others.flat())].join(' and ')}, too: give it a name of its own`
    : `${rule} is on every screen: begin with a class of its own`
  faults.add(`${file} ${why}`)
}
const screens = sources.filter((file) => /(?<!\.test)\.tsx$/.test(file)).map((file) => readFileSync(join('src', file), 'utf8'))
/** Whether every element with this class also has one of the classes that keep it visible with reduced motion. */
function staysVisible(name) {
  const places = screens.flatMap((text) => text.match(new RegExp(`(['"])[^'"]*(?<![\\w-])${name.slice(1)}(?![\\w-])[^'"]*\\1`, 'g')) ?? [])
  return places.length > 0 && places.every((classes) => /\b(passes|keeps-time)\b/.test(classes))
}
for (const [keyframes, names] of vanishing) {
  const lost = [...names].filter((name) => !calmed.has(name) && !staysVisible(name))
  if (!DECORATION.has(keyframes) && (lost.length || !names.size))
    faults.add(
      `@keyframes ${keyframes} ends invisible, so nothing shows with reduced motion: add the class "passes" (ui/theme.css) to ${lost.join(' ') || 'the element'}, or list the keyframes as decoration in scripts/styles.mjs`,
    )
}
const start = readFileSync('src/main.tsx', 'utf8')
for (const file of pageWide)
  if (!start.includes(`#${file.slice('src'.length)}'`))
    faults.add(`${file} sets variables for the whole page, which slows down whatever opens it: import it in src/main.tsx, too`)

for (const fault of faults) console.error(fault)
if (faults.size) process.exit(1)
