import type { Plugin } from 'vite'

/** The files whose classes the first picture shows: the frame, and the way in with what it shares. */
const FIRST = /^assets\/(index|kit|wayIn)-/

const CLASS = /\.((?:\\.|[\w-])+)/g
const classesOf = (selector: string) => [...selector.matchAll(CLASS)].map(([, name]) => name!.replace(/\\(.)/g, '$1'))

/** Leaves out the rules of all other classes. */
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

/** Leaves out the movements and properties that no rule is left to use, and no code names. */
const onlyUsed = (names: ReadonlySet<string>, css: string) =>
  css.replace(NAMED, (rule, name) => (names.has(name) || css.split(name).length > 2 ? rule : ''))

/**
 * The start reads only the styles that it shows, a third of all. The whole style sheet is left as a link, which
 * `core/shell/loadStyles.ts` takes up after the first picture.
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
        const code = Object.values(bundle).flatMap((file) => (file.type === 'chunk' && FIRST.test(file.fileName) ? [file.code] : []))
        // Classes stand in texts, between blanks and quotes.
        const names = new Set(code.join(' ').split(/[\s"'`]+/))
        const source = onlyUsed(names, onlyOf(names, String(all.source)))
        const start = this.getFileName(this.emitFile({ type: 'asset', name: 'start.css', source }))
        const links = `<link rel="stylesheet" crossorigin href="/${start}">\n    <link data-styles href="/${name}">`
        page.source = String(page.source).replace(link, links)
      },
    },
  }
}
