import type { Bilingual } from '#/core/i18n/locale'
import gazetteer from './gazetteer/cities.txt?raw'
import { type FoldedField, matchFolded, searchTokens } from './match'
import { normalizePersian, normalizeText } from './normalize'

/** The lines of the city list refer to a province by its index here. */
export const PROVINCES: readonly Bilingual[] = [
  { fa: 'تهران', en: 'Tehran' },
  { fa: 'خراسان رضوی', en: 'Razavi Khorasan' },
  { fa: 'اصفهان', en: 'Isfahan' },
  { fa: 'البرز', en: 'Alborz' },
  { fa: 'آذربایجان شرقی', en: 'East Azerbaijan' },
  { fa: 'فارس', en: 'Fars' },
  { fa: 'قم', en: 'Qom' },
  { fa: 'خوزستان', en: 'Khuzestan' },
  { fa: 'کرمانشاه', en: 'Kermanshah' },
  { fa: 'گیلان', en: 'Gilan' },
  { fa: 'کرمان', en: 'Kerman' },
  { fa: 'آذربایجان غربی', en: 'West Azerbaijan' },
  { fa: 'سیستان و بلوچستان', en: 'Sistan & Baluchestan' },
  { fa: 'همدان', en: 'Hamedan' },
  { fa: 'مرکزی', en: 'Markazi' },
  { fa: 'یزد', en: 'Yazd' },
  { fa: 'اردبیل', en: 'Ardabil' },
  { fa: 'زنجان', en: 'Zanjan' },
  { fa: 'هرمزگان', en: 'Hormozgan' },
  { fa: 'کردستان', en: 'Kurdistan' },
  { fa: 'قزوین', en: 'Qazvin' },
  { fa: 'لرستان', en: 'Lorestan' },
  { fa: 'مازندران', en: 'Mazandaran' },
  { fa: 'گلستان', en: 'Golestan' },
  { fa: 'خراسان جنوبی', en: 'South Khorasan' },
  { fa: 'خراسان شمالی', en: 'North Khorasan' },
  { fa: 'بوشهر', en: 'Bushehr' },
  { fa: 'سمنان', en: 'Semnan' },
  { fa: 'ایلام', en: 'Ilam' },
  { fa: 'چهارمحال و بختیاری', en: 'Chaharmahal & Bakhtiari' },
  { fa: 'کهگیلویه و بویراحمد', en: 'Kohgiluyeh & Boyer-Ahmad' },
]

export interface City {
  /** The server uses the same id. */
  id: string
  name: Bilingual
  province: Bilingual
}

let cities: City[] | undefined
let byId: Map<string, City> | undefined

/** All cities in the order of the list, with major cities first. The list is parsed when it is first needed, not when the app starts. */
export function allCities(): readonly City[] {
  if (cities) return cities
  cities = []
  const cells = gazetteer.split(/[|\n]/)
  for (let i = 0; i < cells.length; i += 4) {
    cities.push({ id: cells[i]!, name: { fa: cells[i + 1]!, en: cells[i + 2]! }, province: PROVINCES[Number(cells[i + 3])]! })
  }
  return cities
}

export function cityById(id: string | null | undefined): City | undefined {
  if (!id) return undefined
  byId ??= new Map(allCities().map((city) => [city.id, city]))
  return byId.get(id)
}

/** Other common spellings of large cities, in unified spelling. */
const SPELLINGS: Readonly<Record<string, string>> = {
  isfahan: 'esfahan',
  qom: 'ghom',
  urmia: 'اورمیه',
  qazvin: 'ghazvin',
  qods: 'شهر قدس',
}

interface Entry {
  city: City
  /** The city's line in unified spelling, with the names of its province, and another spelling of its own. */
  line: string
  /** The same without spaces, for names typed as one word. */
  joined: string
  fields?: FoldedField[]
}
let index: Entry[] | undefined

/** Unifies the spelling of the whole list at once. Name by name, it would delay the first typed letter. */
function buildIndex(): Entry[] {
  const provinces = PROVINCES.map(({ fa, en }) => normalizeText(`${fa}|${en}`))
  const folded = normalizePersian(gazetteer)
    .replace(/\d+$/gm, (province) => provinces[Number(province)]!)
    .replace(/^([a-z-]+)\|.*$/gm, (line, id: string) => (id in SPELLINGS ? `${line}|${SPELLINGS[id]}` : line))
  const lines = folded.split('\n')
  const joined = folded.replaceAll(' ', '').split('\n')
  return allCities().map((city, i) => ({ city, line: lines[i]!, joined: joined[i]! }))
}

/**
 * The weight of a match in each column: the id, both names, both names of the province, and another spelling. Some ids have the most common
 * spelling: «urmia» is Orumiyeh.
 */
const CELL_WEIGHTS = [0.9, 1, 1, 0.6, 0.6, 0.9]
const readFields = (line: string): FoldedField[] => line.split('|').map((cell, i) => [cell, CELL_WEIGHTS[i]!])

/**
 * Searches the names of cities and provinces, and returns the best matches first. Equal matches are in the order of the list, and so are
 * all cities without a query.
 */
export function searchCities(query: string): readonly City[] {
  const tokens = searchTokens(query)
  if (!tokens.length) return allCities()
  index ??= buildIndex()
  const found: { city: City; score: number }[] = []
  for (const entry of index) {
    if (!tokens.every((token) => entry.line.includes(token) || entry.joined.includes(token))) continue
    entry.fields ??= readFields(entry.line)
    const score = matchFolded(entry.fields, tokens)
    if (score) found.push({ city: entry.city, score })
  }
  return found.sort((a, b) => b.score - a.score).map(({ city }) => city)
}
