import type { Plugin } from 'vite'

/** Chunks whose classes are needed for the first paint: the frame, and signing in with its shared code. */
const FIRST = /^assets\/(index|kit|wayIn)-/

const CLASS = /\.((?:\\.|[\w-])+)/g
const classesOf = (selector: string) => [...selector.matchAll(CLASS)].map(([, name]) => name!.replace(/\\(.)/g, '$1'))

/** Removes the rules of all other classes. */
function onlyOf(names: ReadonlySet<string>, css: string): string {
  let kept = ''
  let at = 0
  while (at < css.length) {
    const open = css.indexOf('{', at)
    const end = css.indexOf(';', at)
    if (open < 0 || (end >= 0 && end < open)) {
      const next = end < 0 ? css.length : end + 1
      kept += css.slice(at, next)
      at = next
      continue
    }
    let close = open + 1
    for (let depth = 1; depth; close++) depth += css[close] === '{' ? 1 : css[close] === '}' ? -1 : 0
    const head = css.slice(at, open)
    if (/^@(layer|media|supports|container)/.test(head.trim())) {
      const inner = onlyOf(names, css.slice(open + 1, close - 1))
      if (inner.trim()) kept += `${head}{${inner}}`
    } else if (head.trim().startsWith('@') || classesOf(head).every((name) => names.has(name))) kept += css.slice(at, close)
    at = close
  }
  return kept
}

const NAMED = /@(?:property|keyframes) ([\w-]+)\{(?:[^{}]|\{[^{}]*\})*\}/g

const VARIABLE = /(?<=[{;])(--[\w-]+):[^;{}]*;?/g

/** Removes keyframes, properties and variables that no remaining rule or code uses. */
const onlyUsed = (names: ReadonlySet<string>, css: string, code: string) =>
  css
    .replace(NAMED, (rule, name) => (names.has(name) || css.split(name).length > 2 ? rule : ''))
    .replace(VARIABLE, (declaration, name) => (css.includes(`var(${name}`) || code.includes(name) ? declaration : ''))

/**
 * The start loads only the styles that it shows, a third of all. The whole style sheet remains as a link, which `core/shell/loadStyles.ts`
 * loads after the first paint.
 */
export function startStyles(): Plugin {
  return {
    name: 'kivora-start-styles',
    apply: 'build',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const page = bundle['index.html']
        const link = /<link rel="stylesheet"[^>]*href="\/(assets\/index-[^"]+\.css)"[^>]*>/
        const name = page?.type === 'asset' ? link.exec(String(page.source))?.[1] : undefined
        const all = name ? bundle[name] : undefined
        if (page?.type !== 'asset' || all?.type !== 'asset') throw new Error('the page has no style sheet')
        const code = Object.values(bundle)
          .flatMap((file) => (file.type === 'chunk' && FIRST.test(file.fileName) ? [file.code] : []))
          .join(' ')
        // Class names are separated by spaces and quotes in the code.
        const names = new Set(code.split(/[\s"'`]+/))
        const source = onlyUsed(names, onlyOf(names, String(all.source)), code)
        const start = this.getFileName(this.emitFile({ type: 'asset', name: 'start.css', source }))
        const links = `<link rel="stylesheet" crossorigin href="/${start}">\n    <link data-styles href="/${name}">`
        page.source = String(page.source).replace(link, links)
      },
    },
  }
}
