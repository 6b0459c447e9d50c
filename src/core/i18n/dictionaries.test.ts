import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { DICTIONARIES } from './dictionaries'

const word = (text: string) => new RegExp(`(?<!\\p{L})(?:${text})(?!\\p{L})`, 'u')

/** Wrong terms (as patterns) and the term that the texts use instead. */
const ONE_NAME = {
  fa: [
    [word('اپ'), 'برنامه'],
    [word('رایانه|ربات'), 'کامپیوتر'],
    [word('تگ|تگ‌ها|برچسب'), 'هشتگ'],
    [word('پیوند'), 'لینک'],
    [/لمس کنید/, 'بزنید'],
    [word('آپلود'), 'بارگذاری'],
    [word('اسم|اسمش|اسمتان'), 'نام'],
    [word('قانون‌ها'), 'قوانین'],
    [word('اعضای'), 'عضوهای'],
    [/جست‌وجو/, 'جستجو'],
    [/گفت‌وگو/, 'گفتگو'],
  ],
  en: [
    [/e-mail/i, 'email'],
    [word('diamonds'), 'gems'],
    [word('[Ss]omebody|[Aa]nybody'), 'someone, anyone'],
    [word('explore'), 'Explore'],
    [word('gold members?'), 'Gold members'],
    [word('device settings'), 'phone’s settings'],
  ],
} as const

const placeholders = (text: string) => (text.match(/\{\w+(?![\w?])/g) ?? []).sort().join()
/** Search keywords contain every term for a thing, so this rule doesn't apply to them. */
const isSought = (key: string) => key.startsWith('search.h.') || key.endsWith('.hits')

test('every text exists in both languages with the same placeholders, and follows the spelling rules', () => {
  const faults = Object.entries(DICTIONARIES.fa).flatMap(([key, fa]) => {
    const en = DICTIONARIES.en[key] ?? ''
    return [
      !fa !== !en && 'is empty in one language',
      /[\n\r]/.test(fa + en) && 'has more than one line',
      placeholders(fa) !== placeholders(en) && `has other placeholders: ${placeholders(fa)} and ${placeholders(en)}`,
      /[يك]/.test(fa) && 'has an Arabic letter',
      /'/.test(en) && 'has a straight apostrophe',
      // Codes are the same in both languages.
      /[0-9]/.test(fa.replace(/\{\w+\}/g, '')) && fa !== en && 'has Latin digits in Persian',
      /٪[\d۰-۹{]/.test(fa) && 'has the per cent sign before the number',
      /(?<!\u200e)\+\{/.test(fa) && 'lacks a left-to-right mark (U+200E) before the plus sign',
      / (ها|های|تر|ترین)(?!\p{L})|(?<!\p{L})ن?می /u.test(fa) && 'lacks a half-space',
      ...(isSought(key)
        ? []
        : [
            ...ONE_NAME.fa.map(([other, name]) => other.test(fa) && `says ${fa.match(other)}, elsewhere ${name}`),
            ...ONE_NAME.en.map(([other, name]) => other.test(en) && `says ${en.match(other)}, elsewhere ${name}`),
          ]),
    ]
      .filter(Boolean)
      .map((fault) => `${key} ${fault}`)
  })
  expect(faults).toEqual([])
})

const SRC = join(import.meta.dirname, '../..')

/** Templates whose placeholders may contain dots: a key's beginning, and the ids of styles and chests. */
const DOTTED = /^(\*|style\.item\.|wheel\.\w+\.box\.)/

/** Returns a function that tells whether the code uses a key, either as a whole or through a template such as `league.tier.${tier}`. */
function findUses(): (key: string) => boolean {
  const files = readdirSync(SRC, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.tsx?$/.test(file) && !/\.test\.|i18n.words|^unused/.test(file),
  )
  const code = files.map((file) => readFileSync(join(SRC, file), 'utf8')).join('\n')
  const names = new Set([...code.matchAll(/['"`]([\w-]+(?:\.[\w-]+)+)['"`]/g)].map(([, name]) => name))
  // A template may be inside another one.
  const templates = [...code.matchAll(/`(?=([^`\n]*\$\{[^`\n]*)`)/g)]
    .map(([, template]) => template!.replace(/\$\{(?:[^{}]|\{[^{}]*\})*\}/g, '*'))
    .filter((template) => /^[\w*-]+(\.[\w*-]+)+$/.test(template) && /^[\w-]+\.|\.[\w-]+/.test(template))
    .map((template) => {
      const value = DOTTED.test(template) ? '[\\w.-]+' : '[\\w-]+'
      return new RegExp(`^${template.replaceAll('.', '\\.').replaceAll('*', value)}$`)
    })
  return (key) => names.has(key) || templates.some((template) => template.test(key))
}

/** The server names these in the cards that it writes into conversations. */
const NAMED_BY_SERVER = /^notice\.(gold|gift|verify|release|act)\./

test('every text is used', () => {
  const isUsed = findUses()
  expect(Object.keys(DICTIONARIES.fa).filter((key) => !NAMED_BY_SERVER.test(key) && !isUsed(key))).toEqual([])
})
