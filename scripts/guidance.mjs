// Checks that comments, guides and lint messages name no files, functions or other names that don't exist any more.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

const filesIn = (folder) => readdirSync(folder, { recursive: true }).map((file) => join(folder, file))
const files = [...readdirSync('.'), ...['build', 'dev', 'remote', 'scripts', 'src', 'tests'].flatMap(filesIn)]
const texts = files.filter((file) => /\.(tsx?|mjs|grit|md|css|html|txt)$/.test(file)).map((file) => [file, readFileSync(file, 'utf8')])

/** `core/net/connection/retry.ts`, or only `retry.ts`. */
const FILE = /(?<![\w/.@*{}$-])(?:[\w-]+\/)*[\w-][\w.-]*\.(?:tsx?|mjs|grit)\b/g
/** `core/net/connection/retry` or `core/net`. */
const folders = readdirSync('src').filter((name) => !name.includes('.'))
const PLACE = new RegExp(`(?<![\\w/.@*{}$#-])(?:src/)?(?:${folders.join('|')})(?:/[\\w-]{2,})+(?![\\w./*-])`, 'g')
const places = files.flatMap((file) => [`/${file}`, `/${file.replace(/\.\w+$/, '')}`])
const isPlace = (name) => places.some((place) => place.endsWith(`/${name}`)) || existsSync(join('node_modules', name))
/** `games/GAME/game.ts` stands for any game, and `fetchX` for any such function. */
const isExample = (name) => /\b[A-Z]{2,}\b|[a-z]X$/.test(name)

/** Lint messages recommend functions, and names for a result. */
const FUNCTION = /(?<!\/|const )\b[a-z]+[A-Z]\w+/g
const functions = new Set(texts.flatMap(([, text]) => text.match(/(?<=^export (?:async )?(?:const|function) )\w+/gm) ?? []))

/** A single word in backticks, or a call. It must occur somewhere outside of guides and comments. */
const NAME = /(?<=`)[a-z]{2}\w*(?=(?:\(.*?\))?`)/gi
const COMMENT = /(?<=^|\s)(?:\/\*[\s\S]*?\*\/|\/\/.*)/gm
const isGuide = (file) => file.endsWith('.md')
const code = texts.flatMap(([file, text]) => (isGuide(file) ? [] : [[file, text.replace(COMMENT, '')]]))
const words = new Set(code.flatMap(([, text]) => text.match(/[a-z]\w*/gi) ?? []))

/** A call in backticks, such as `standIn.hold('GET /me')`, but not one of Vitest's. Guides in `dev` describe the functions there. */
const CALL = /(?<=`(?:throw |(?!vi\b)\w+\.)*)[a-z]\w*(?=\([^`]*`)/gi
const callsIn = (texts) => new Set(texts.flatMap(([, text]) => text.match(/[a-z]\w*(?=(?:<[\w, ]+>)?\()/gi) ?? []))
const [calls, callsInDev] = [code, code.filter(([file]) => /^(dev|tests)\b/.test(file))].map(callsIn)

let isWrong = false
for (const [file, text] of texts) {
  const gone = [...(text.match(FILE) ?? []), ...(text.match(PLACE) ?? [])].filter((name) => !isExample(name) && !isPlace(name))
  const messages = file.endsWith('.grit') ? (text.match(/(?<=message=").*?(?=")/g) ?? []) : []
  gone.push(...messages.flatMap((message) => message.match(FUNCTION) ?? []).filter((name) => !functions.has(name)))
  const prose = isGuide(file) ? text : (text.match(COMMENT) ?? []).join('\n')
  gone.push(...(prose.match(NAME) ?? []).filter((name) => !isExample(name) && !words.has(name)))
  const known = file.startsWith('dev') ? callsInDev : calls
  if (isGuide(file)) gone.push(...(text.match(CALL) ?? []).filter((name) => !isExample(name) && !known.has(name)))
  for (const name of new Set(gone)) console.error(`${file} names ${name}, which doesn't exist`)
  isWrong ||= gone.length > 0
}
if (isWrong) process.exit(1)
