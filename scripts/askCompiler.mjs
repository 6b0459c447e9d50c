// Checks what only the compiler knows: that the examples in guides compile, and that somebody calls each action of a store.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import { SyntaxKind } from 'typescript/ast'
import { API, SignatureKind } from 'typescript/sync'

const errors = new Set()
const filesIn = (folder) => readdirSync(folder, { recursive: true }).map((file) => join(folder, file))

/** Turns the examples of a guide into modules beside it. They use what the files there export without importing it. */
function examplesOf(guide) {
  const folder = dirname(guide)
  // Finds declarations at the start of a line, but no default exports or export lists. The first
  // group is filled for interfaces and types, which then get `import type`.
  const exports = /^export (?:async )?(?:const|function|class|(interface|type)) (\w+)/gm
  const known = filesIn(folder)
    .filter((file) => /(?<!\.test)\.ts$/.test(file))
    .flatMap((file) => [...readFileSync(file, 'utf8').matchAll(exports)].map(([, type, name]) => ({ file, type, name })))
  return [...readFileSync(guide, 'utf8').matchAll(/^```ts\n(.*?)^```/gms)].map(([, code], place) => {
    // Collects words of two or more characters, except members after a dot, text right after a
    // quote or slash, keys before a colon, and names that the example declares with `const`.
    // Without a match, `new Set(null)` is empty.
    const used = new Set(code.match(/(?<![.'/]|const )\b[a-z]\w+\b(?!:)/gi))
    // If two files export the same name, the later one wins, so that no name is imported twice.
    const imports = new Map(known.filter(({ name }) => used.has(name)).map((found) => [found.name, found]))
    const lines = [...imports.values()].map(
      ({ file, type, name }) => `import ${type ? 'type ' : ''}{ ${name} } from './${relative(folder, file).slice(0, -3)}'`,
    )
    // `export {}` makes the example a module even without imports, so that equal names in two
    // examples don't clash.
    return [resolve(folder, `example${place}.ts`), `export {};${lines.join(';')}\n${code}`]
  })
}

const guides = filesIn('dev').filter((file) => file.endsWith('.md'))
const examples = Object.fromEntries(guides.flatMap(examplesOf))
const fileSystem = { kind: 'layer', files: examples }
const [project] = new API().createSnapshot({ openProjects: ['tsconfig.json'], fileSystem }).getProjects()
const { program, checker, languageService } = project

for (const file of Object.keys(examples))
  for (const { text, sourceLines } of [...program.getSyntacticDiagnostics(file), ...program.getSemanticDiagnostics(file)])
    errors.add(`${relative('.', dirname(file))}/README.md: ${text}\n  ${sourceLines[0].text.trim()}`)

/** A member gets its type and value there. Everywhere else, it is used. */
const DECLARATIONS = ['PropertySignature', 'MethodSignature', 'PropertyAssignment', 'ShorthandPropertyAssignment', 'MethodDeclaration']
/**
 * A reference that can't be resolved has no kind and counts as a use, so doubt doesn't lead to an
 * error.
 */
const isUse = (place) => !DECLARATIONS.includes(SyntaxKind[place.resolve()?.parent.kind])

const callsOf = (type) => checker.getSignaturesOfType(type, SignatureKind.Call)
function actionsOf(store) {
  // Stores are recognised by `getState`; other variables give an empty list. Its return type has
  // the members of the state, and those that can be called are the actions.
  const getState = checker.getPropertiesOfType(checker.getTypeAtLocation(store)).find(({ name }) => name === 'getState')
  const [signature] = getState ? callsOf(checker.getTypeOfSymbol(getState)) : []
  const members = signature ? checker.getPropertiesOfType(checker.getReturnTypeOfSignature(signature)) : []
  return members.filter((member) => callsOf(checker.getTypeOfSymbol(member)).length)
}

// The screens of `games/lastlight` don't exist yet.
const sources = filesIn('src').filter((file) => /(?<!\.test)\.tsx?$/.test(file) && !file.includes('lastlight'))
// The quote isn't closed, so that `zustand/middleware` matches too.
for (const source of sources.filter((file) => readFileSync(file, 'utf8').includes("from 'zustand"))) {
  const { statements } = program.getSourceFile(resolve(source))
  // Statements such as imports and functions have no declaration list and add nothing.
  for (const { name: store } of statements.flatMap(({ declarationList }) => declarationList?.declarations ?? []))
    for (const { name, valueDeclaration } of actionsOf(store)) {
      const declared = valueDeclaration?.resolve()?.name
      const places = declared && languageService.getReferencedSymbolsForNode(declared, declared.end).flatMap(({ references }) => references)
      if (places && !places.some(isUse)) errors.add(`${source}: nobody calls ${name} of ${store.text}`)
    }
}

// Errors are printed at the end, so that one run shows them all. The exit code 1 lets a calling
// script fail.
for (const error of errors) console.error(error)
process.exit(errors.size ? 1 : 0)
