import { type Plugin, runnerImport } from 'vite'

const NAME = 'virtual:texts/'
const AREAS = '/src/core/i18n/areas.ts'

type Areas = Record<string, Record<string, Record<string, string>>>
const textsOf = (areas: Areas, locale: string) =>
  Object.fromEntries(Object.values(areas).flatMap((area) => Object.entries(area).map(([key, text]) => [key, text[locale]])))

/** The texts of all areas as one file per language, which a phone parses three times as fast as both together. */
export function texts(): Plugin {
  let builds = false
  let built: Areas
  return {
    name: 'kivora-texts',
    configResolved({ command }) {
      builds = command === 'build'
    },
    // Runs first, because loading the modules times out after a minute on a busy machine.
    async buildStart() {
      if (builds) built = (await runnerImport<Areas>(`.${AREAS}`, { configFile: false, logLevel: 'error' })).module
    },
    resolveId: (id) => (id.startsWith(NAME) ? `\0${id}` : undefined),
    load(id) {
      if (!id.startsWith(`\0${NAME}`)) return
      const locale = id.slice(NAME.length + 1)
      if (!builds) return `import * as areas from '${AREAS}'\nexport default (${textsOf})(areas, '${locale}')`
      return `export default JSON.parse(${JSON.stringify(JSON.stringify(textsOf(built, locale)))})`
    },
  }
}
