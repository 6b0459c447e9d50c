import { resolve } from 'node:path'
import { type Plugin, runnerImport } from 'vite'

const NAME = 'virtual:texts/'

type Text = Record<string, string>
type Areas = Record<string, Record<string, Text>>

const readAreas = () => runnerImport<Areas>('./src/core/i18n/areas.ts', { configFile: false, logLevel: 'error' })

/**
 * The texts of all areas as one file per language, which a phone parses three times as fast as both together. Tests need all texts of both
 * languages at once, and load them as `virtual:texts/all`, because a hundred small files would delay each test file.
 */
export function texts(): Plugin {
  let isBuild = false
  let areas: ReturnType<typeof readAreas> | undefined
  // Read once for all languages, because on a busy machine it takes up to a minute.
  const readOnce = () => {
    areas ??= readAreas().catch((error) => {
      areas = undefined
      throw error
    })
    return areas
  }
  return {
    name: 'kivora-texts',
    configResolved({ command }) {
      isBuild = command === 'build'
    },
    // Runs first, because loading the modules times out after a minute.
    async buildStart() {
      if (isBuild) await readOnce()
    },
    watchChange() {
      areas = undefined
    },
    resolveId: (id) => (id.startsWith(NAME) ? `\0${id}` : undefined),
    async load(id) {
      if (!id.startsWith(`\0${NAME}`)) return
      const locale = id.slice(NAME.length + 1)
      const { module, dependencies } = await readOnce()
      for (const file of dependencies) this.addWatchFile(resolve(file))
      const all = Object.values(module).flatMap((area) => Object.entries(area))
      const texts = Object.fromEntries(all.map(([key, text]) => [key, locale === 'all' ? text : text[locale]]))
      // The source map would be larger than the texts, and each test file would load it.
      return { code: `export default JSON.parse(${JSON.stringify(JSON.stringify(texts))})`, map: { mappings: '' } }
    },
  }
}
