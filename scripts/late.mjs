// Finds code that opens a screen, sheet or full-screen ad after a response, when the user may already be doing something else.
import { parseSync, traverse } from '@babel/core'

const WHY = `runs after a response, when the user may have gone elsewhere: call \`const isHere = trackNavigation()\` (ui/kit/trackNavigation)
  at the tap, and check isHere() first. Otherwise show a notice, or let it wait for its turn (core/interruptions/turns)`

const GOES = /^(?:navigate|navigateTo|leaveTo|openDestination)$/
const OPENS = /^(?:playAd|open\w+Sheet)$/
const SEEN = /\b(?:navigate|navigateTo|leaveTo|openDestination|playAd|open\w+Sheet|setState|getState\(\)\.(?:show|open))\(/
const CHECKED = /\b(?:isHere|isAsked)\(\)/
/** Files that need no check. */
const AWAITED = { 'rewards/ads/useRewardedAd.ts': 'a notice with a way back covers the page until the video starts' }

const calledName = ({ callee }) => callee?.name ?? callee?.property?.name ?? ''

/** `useSheet.getState().show(…)` or `useSheet.setState({ open: true })`. */
function opensStore({ callee: { object, property }, arguments: [given] }) {
  if (object?.callee) return /^use[A-Z]/.test(object.callee.object?.name) && /^(?:show|open)$/.test(property.name)
  return property?.name === 'setState' && given?.properties?.some(({ key, value }) => key?.name === 'open' && value.value === true)
}

/** Whether the function awaits something before this call, or is a callback that runs later. */
function comesLate(call, own) {
  let isLate = /^(?:then|catch|finally)$/.test(calledName(own.parent))
  own.traverse({
    Function: (inner) => inner.skip(),
    AwaitExpression: ({ node }) => {
      isLate ||= node.end <= call.node.start
    },
  })
  return isLate
}

/** Calls that open something without a check. `openers`: functions that do so as soon as they are called. */
function uncheckedCalls(file, text, openers) {
  const found = []
  const parserOpts = { plugins: file.endsWith('x') ? ['typescript', 'jsx'] : ['typescript'] }
  traverse(parseSync(text, { filename: file, babelrc: false, configFile: false, parserOpts }), {
    CallExpression(call) {
      const [name, own] = [calledName(call.node), call.getFunctionParent()]
      const opens = OPENS.test(name) || openers.has(call.node.callee.name) || opensStore(call.node)
      if (!own || !(opens || GOES.test(name)) || CHECKED.test(text.slice(own.node.start, call.node.end))) return
      const by = opens && (own.node.id?.name ?? own.parent.id?.name)
      found.push({ name, by, line: call.node.loc.start.line, isLate: comesLate(call, own) })
    },
  })
  return found
}

/** Calls that open something late and unchecked. A function that opens a sheet at once counts like the sheet itself for its callers. */
export function lateLeads(texts) {
  const exported = new Set()
  const faults = new Map()
  /** Returns the functions that other files can call. */
  function look([file, text]) {
    const own = new Set(exported)
    let calls = []
    for (let size = -1; size !== own.size; ) {
      size = own.size
      calls = uncheckedCalls(file, text, own)
      for (const { by, isLate } of calls) if (by && !isLate) own.add(by)
    }
    const late = calls.filter(({ isLate }) => isLate && !(file in AWAITED))
    faults.set(
      file,
      late.map(({ line, name }) => `${file}:${line} ${name} ${WHY}`),
    )
    return [...own].filter((name) => !exported.has(name) && new RegExp(`^export .*\\b${name}\\b`, 'm').test(text))
  }
  let seen = SEEN
  while (seen) {
    const news = [...texts].filter(([, text]) => seen.test(text)).flatMap(look)
    for (const name of news) exported.add(name)
    seen = news.length ? new RegExp(`\\b(?:${news.join('|')})\\(`) : null
  }
  return [...faults.values()].flat()
}
