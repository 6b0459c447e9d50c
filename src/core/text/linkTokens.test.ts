import { expect, test } from 'vitest'
import { parseTypedUrl } from '#/core/links/parseTypedUrl'
import { type LinkKind, linkTokens, normalizeHashtag } from './linkTokens'

/** The tokens of a text that aren't plain text, each after its kind. */
const marks = (text: string, service = false) =>
  linkTokens(text, service)
    .filter((token): token is { text: string; kind: LinkKind } => token.kind !== null)
    .map(({ kind, text: piece }) => `${kind} ${piece}`)

test.each([
  ['See www.example.org/a?b=1.', ['link www.example.org/a?b=1']],
  ['(https://example.org)', ['link https://example.org']],
  ['(see https://example.org/tehran_(city)) example.org/a_(b).', ['link https://example.org/tehran_(city)', 'link example.org/a_(b)']],
  ['سایت kivora.app را ببینید', ['link kivora.app']],
  ['سایتhttps://example.orgاست', ['link https://example.org']],
  ['https://example.ir/news/تهران؟', ['link https://example.ir/news/تهران']],
  ['https://example.ir/?q=تهران&p=2.', ['link https://example.ir/?q=تهران&p=2']],
  [
    '«https://example.ir/news/» یا example.ir/a، example.ir/b؛',
    ['link https://example.ir/news/', 'link example.ir/a', 'link example.ir/b'],
  ],
  ['notes.txt and example.zzz', []],
  ['sara.me@example.com', []],
  ['#سفر، #کوه‌نوردی؟ #a_1é', ['tag #سفر', 'tag #کوه‌نوردی', 'tag #a_1']],
  ['@a @sara.k_1 @reza. @.x', ['mention @a', 'mention @sara.k_1', 'mention @reza']],
  ['کد `KV 12` و `a\nb`', ['code KV 12']],
  [`\`${'x'.repeat(65)}\``, []],
  ['+98 912 345 6789', ['phone +98 912 345 6789']],
  ['0912-345-6789 یا ۰۹۱۲۳۴۵۶۷۸۹', ['phone 0912-345-6789', 'phone ۰۹۱۲۳۴۵۶۷۸۹']],
  ['031 32211234', ['phone 031 32211234']],
  ['0912 345 67 89', ['phone 0912 345 67 89']],
  ['091234567890', []],
  ['code KV-2041', []],
  ['👨‍👩‍👧#سفر👍🏽 1️⃣ #️⃣', ['tag #سفر']],
])('%s', (text, found) => expect(marks(text)).toEqual(found))

test('finds codes in the app’s own texts', () => {
  expect(marks('KV-2041 kv-2041 KIVORA 20412 AB1', true)).toEqual(['code KV-2041'])
})

test('the tokens together give the text again', () => {
  const text = 'سلام @sara 👩🏽‍🚀 https://example.org/🇮🇷, #سفر!'
  expect(
    linkTokens(text)
      .map((token) => token.text)
      .join(''),
  ).toBe(text)
})

test('a hashtag has the same key, whichever keyboard it was typed on', () => {
  expect(normalizeHashtag('#كتاب‌خواني')).toBe('کتابخوانی')
  expect(normalizeHashtag(`#A_${'b'.repeat(80)}`)).toBe(`a_${'b'.repeat(62)}`)
})

test.each([
  ['kivora.app/u/sara', { inside: '/u/sara' }],
  ['https://www.kivora.app/post/7', { inside: '/post/7' }],
  ['example.org/a b', { outside: 'https://example.org/a%20b', host: 'example.org' }],
  ['https://kivora.app@example.org', null],
  ['https://', null],
  ['javascript:alert(1)', null],
])('%s leads to %j', (text, place) => expect(parseTypedUrl(text)).toEqual(place))

test('invisible marks can’t make an address look like another one', () => {
  expect(marks('https://example.org/\u202egpj.exe')).toEqual(['link https://example.org/'])
})
