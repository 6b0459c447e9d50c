import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { Plugin, ResolvedConfig } from 'vite'

/** Something that others made and the app ships. */
export interface Credit {
  name: string
  version?: string
  licence: string
  /** The licence's whole text, or where it stands. */
  text: string
}

interface Manifest {
  name: string
  version: string
  license?: string | { type: string }
}

/** The folder of the package that a module belongs to. */
const packageOf = (id: string) => /^\0?(.*\/node_modules\/(?:@[^/]+\/)?[^/?]+)\//.exec(id)?.[1]

function creditOf(folder: string): Credit {
  const { name, version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as Manifest
  const file = readdirSync(folder).find((entry) => /^(licen[cs]e|copying)(\.|$|-)/i.test(entry))
  const licence = typeof license === 'object' ? license.type : (license ?? 'see its text')
  return { name, version, licence, text: file ? readFileSync(join(folder, file), 'utf8').trim() : licence }
}

/** Data and fonts have no module of their own in the bundle. */
const FILES_OF = ['node_modules/shabnam-font', 'node_modules/nsfwjs']
const DATA: Credit[] = [
  {
    name: 'GeoNames',
    licence: 'CC BY 4.0',
    text: 'Names and positions of Iranian towns, adapted from GeoNames (https://www.geonames.org), CC BY 4.0: https://creativecommons.org/licenses/by/4.0/',
  },
  { name: 'typhoon-iran-cities', licence: 'MIT', text: 'Persian names and provinces of towns. MIT License, © 2019 Salar Bahador.' },
  { name: 'dart_iran', licence: 'MIT', text: 'Positions of towns. MIT License, © 2020–2021 Mahdi K. Fard.' },
  {
    name: 'OpenStreetMap',
    licence: 'ODbL 1.0',
    text: 'Map data © OpenStreetMap contributors, ODbL 1.0: https://www.openstreetmap.org/copyright',
  },
  {
    name: 'OpenMapTiles',
    licence: 'CC BY 4.0',
    text: 'The map’s schema © OpenMapTiles (https://openmaptiles.org), CC BY 4.0: https://creativecommons.org/licenses/by/4.0/',
  },
]

/** Workers are bundles of their own, made before the app's. */
const inWorkers = new Set<string>()
export const creditWorkers = (): Plugin => ({ name: 'kivora-worker-licences', moduleParsed: ({ id }) => void inWorkers.add(id) })

const sorted = (credits: Credit[]) => credits.sort((a, b) => a.name.localeCompare(b.name, 'en'))

/**
 * `/licences.json`: what the app ships of others, with the licences, for the credits page and because the licences ask for it. A build
 * lists the packages whose code is really in it, the development server those that the app depends on.
 */
export function licences(): Plugin {
  let config: ResolvedConfig
  const listed = (folders: Iterable<string>) => {
    const all = [...new Set([...folders, ...FILES_OF.map((folder) => resolve(config.root, folder))])].filter((folder) =>
      existsSync(join(folder, 'package.json')),
    )
    return JSON.stringify(sorted([...all.map(creditOf), ...DATA]))
  }
  return {
    name: 'kivora-licences',
    configResolved: (resolved) => {
      config = resolved
    },
    configureServer(server) {
      server.middlewares.use('/licences.json', (_, response) => {
        const { dependencies } = JSON.parse(readFileSync(join(config.root, 'package.json'), 'utf8')) as { dependencies: object }
        response.setHeader('Content-Type', 'application/json')
        response.end(listed(Object.keys(dependencies).map((name) => join(config.root, 'node_modules', name))))
      })
    },
    generateBundle() {
      const folders = [...this.getModuleIds(), ...inWorkers].flatMap((id) => packageOf(id) ?? [])
      this.emitFile({ type: 'asset', fileName: 'licences.json', source: listed(folders) })
    },
  }
}
