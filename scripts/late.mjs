// Finds code that opens a screen or sheet after a response, when the user may already be doing something else.
import { parseSync, traverse } from '@babel/core'

const LEADS = /^(?:navigate|navigateTo|leaveTo|openDestination|open\w+Sheet)$/
const WHY = `runs after a response, when the user may have gone elsewhere: call \`const isHere = trackNavigation()\` (ui/kit/trackNavigation)
  at the tap, and check isHere() first`

const calledName = ({ callee }) => callee?.name ?? callee?.property?.name ?? ''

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

/** Calls in a file that navigate late without checking that the user is still there. */
export function lateLeads(file, text) {
  if (!/\bawait\b|\.then\(/.test(text) || !/\b(?:navigate|navigateTo|leaveTo|openDestination|open\w+Sheet)\(/.test(text)) return []
  const faults = []
  const parserOpts = { plugins: file.endsWith('x') ? ['typescript', 'jsx'] : ['typescript'] }
  traverse(parseSync(text, { filename: file, babelrc: false, configFile: false, parserOpts }), {
    CallExpression(call) {
      const [name, own] = [calledName(call.node), call.getFunctionParent()]
      if (!LEADS.test(name) || !own || !comesLate(call, own)) return
      if (!text.slice(own.node.start, call.node.start).includes('isHere()'))
        faults.push(`${file}:${call.node.loc.start.line} ${name} ${WHY}`)
    },
  })
  return faults
}
