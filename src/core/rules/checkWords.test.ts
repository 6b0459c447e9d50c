/*
 * Exercises checkWords from both sides: ordinary sentences must pass, while listed words and
 * contacts must be found however they are written. Most tests cut the findings out of the original
 * text by their start and end, so they also check that positions in the normalised forms lead back
 * to the right characters. The later tests cover very long texts, the policy of each field, and
 * the selection of findings that a form marks.
 */
import { describe, expect, test } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { DICTIONARIES } from '#/core/i18n/dictionaries'
import { allCities } from '#/core/text/cities'
import { blockingHits, checkWords, FIELD_POLICY, type WordsField } from './checkWords'

const FIELDS = Object.keys(FIELD_POLICY) as WordsField[]

// Many of these sentences hold the letters of a listed word inside another word, across two words
// or in an ordinary phrase. A new entry in the word list that matches too widely fails here.
describe('everyday sentences pass in every field', () => {
  test.each([
    "Don't worry, it wasn't me",
    'Play with me!',
    'Is Kivora fun? I like Kivora. You?',
    'Do you use Instagram or Telegram?',
    "YouTube's new app links to the net",
    'I found it on YouTube: an amazing song',
    'Wait... me too',
    'ok.me too, love it.link in bio',
    'I like Kivora.It is fun',
    'See you at 7.30/8, either/or. Bring a.m./p.m. pills',
    'It was fun.me and Sara will come again',
    "Tell them it's me. Com on!",
    'My class passed: assistant in Scunthorpe',
    'Shiitake, cocktails and a pussycat',
    'Call me at 5, table 12, room 123456',
    'salam, kas e dige hast? mikoonam, che kar mi kooni',
    'Chera nemi kooni?',
    'A Kir Royale for the lady',
    'به هر کس که آمد سلام کن',
    'هیچ‌کس عکس کشیدن بلد نیست',
    'عکس خلاقانه‌ای بود، برعکس قبلی',
    'عکس لیسانسم را دیدی؟ عکس‌مادرم؟',
    'عکس‌کشیدن و کفش واکس‌کشیدن',
    'روتین اسکین کیر من، بعد نان و پنیر کیری',
    'کی‌یر استارمر، یا همان کیر استارمر',
    'شکیرا می‌خواند، نکیر و منکر گوش می‌کنند',
    'دلم را شکونده و رفته',
    'سنجندهٔ ماهواره‌ای و سنجنده خانه',
    'خونه‌شون بیرجنده، چیکار می کونی؟',
    'سیلیکون‌کشی دور وان',
    'بی‌خبر از کون و مکان',
    'هر کس شعر بلد است بخواند',
    'آقای بهرام‌زاده و خانم بهرام زاده',
    'کودکانی که محروم زاده می‌شوند',
    'رادیوسازی و استودیوسازی',
    'سکسکه‌ام گرفت، عمو پورنگ خندید',
    'تولد زنان، تلاشی دوباره',
    'محل سکونت: تهران، مسکونی',
    'حلقه‌به‌گوش توام، دقیقه‌به‌دقیقه',
    'آقای عوضی اهل اوز است',
    'من و تو و ۰۲۱-۸۸۷۷۶۶۵۵',
  ])('%s', (text) => {
    // Findings don't depend on the field, so one field is enough for them. The verdict does, so it
    // is computed for all fields.
    expect(checkWords(text, 'name').hits).toEqual([])
    expect(FIELDS.map((field) => checkWords(text, field).verdict)).toEqual(FIELDS.map(() => 'ok'))
  })
})

test('no city name and no text of the app contains a blocked word', () => {
  const texts = [
    ...allCities().flatMap(({ name }) => [name.fa, name.en]),
    ...Object.values(DICTIONARIES.fa),
    ...Object.values(DICTIONARIES.en),
  ]
  // Filters by kind and severity instead of the verdict, so contacts and words of severity review
  // may still occur in these texts.
  const refused = texts.filter((text) => checkWords(text, 'bio').hits.some(({ kind, sev }) => kind === 'word' && sev === 'block'))
  expect(refused).toEqual([])
})

/** Returns the findings as they are written in the text. */
const found = (text: string, field: WordsField = 'comment') => checkWords(text, field).hits.map(({ start, end }) => text.slice(start, end))

describe('finds a listed word in any spelling', () => {
  // The last column is the source spelling, not the normal form. In "boro k0sk3sh", the finding
  // starts at 5 and ends at 12, digits included. In the row with the harmless phrase, only the
  // second occurrence remains, because the first lies within the span of that phrase.
  test.each([
    ['Arabic letters, and letters that sound alike', 'برو كصكش', 'كصكش'],
    ['half-spaces', 'برو کس‌کش!', 'کس‌کش'],
    ['short vowels and tatweel', 'حَرومـــزاده', 'حَرومـــزاده'],
    ['spelled out', 'تو ک و ن ی هستی', 'ک و ن ی'],
    ['repeated letters', 'پفیووووز', 'پفیووووز'],
    ['inside a longer word', 'بی‌ناموس‌ها', 'بی‌ناموس'],
    ['with an ending', 'تو یه جنده‌ای', 'جنده'],
    ['in two words', 'مرد بی ناموس', 'بی ناموس'],
    ['split by an underscore', 'برو کس_کش', 'کس_کش'],
    ['followed by exclamation marks', 'جنده!!', 'جنده'],
    ['a digit instead of a letter', 'what a b1tch', 'b1tch'],
    ['an exclamation mark instead of a letter', 'you k!r', 'k!r'],
    ['struck through', 'f̶u̶c̶k̶ off', 'f̶u̶c̶k'],
    ['dots between', 'f.u.c.k', 'f.u.c.k'],
    ['capital and repeated letters', 'FuUuCK', 'FuUuCK'],
    ['lookalike letters', 'ｆ𝐮ⓒk off', 'ｆ𝐮ⓒk'],
    ['next to a harmless phrase', 'اسکین کیر، کیر', 'کیر'],
    ['Persian in Latin letters', 'boro k0sk3sh', 'k0sk3sh'],
  ])('%s', (_, text, word) => {
    // A word can be found in the base, leet and squeezed forms at once. Expecting exactly one
    // finding also checks that equal spans are merged.
    expect(found(text)).toEqual([word])
    expect(checkWords(text, 'comment').verdict).toBe('block')
  })
})

describe('contacts', () => {
  test.each([
    ['handle', 'من @sara هستم', '@sara'],
    ['handle', '@sara_tehran.', '@sara_tehran'],
    ['handle', '@ab_c', '@ab_c'],
    ['url', 'بیا t.me/sara', 't.me'],
    ['url', 'WA.ME/1', 'WA.ME'],
    ['url', 'see instagram.com/sara', 'instagram.com'],
    ['url', 'instagram: sara_m 🌹', 'instagram: sara_m'],
    ['url', 'مثلاً example . com', 'example . com'],
    ['url', 'my.app', 'my.app'],
    ['url', 'mychannel.net را ببین', 'mychannel.net'],
    ['url', 'join sara.me today', 'sara.me'],
    ['url', 'MySite.app is out, have a look', 'MySite.app'],
    ['url', 'youtu.be/dQw4', 'youtu.be'],
    ['url', 'bit.ly/3xYz here', 'bit.ly'],
    ['url', 'عکس‌ها در sara.photos/yalda است', 'sara.photos'],
    ['url', 'www.sara.fun', 'www.sara'],
    ['url', `${buildSettings.publicWebHost}/u/sara`, buildSettings.publicWebHost],
    ['phone', 'زنگ بزن ۰۹۱۲۱۱۱۲۲۳۳.', '۰۹۱۲۱۱۱۲۲۳۳'],
    ['phone', '+98 912 111 2233', '98 912 111 2233'],
    ['phone', '+98 912 345 67 89', '98 912 345 67 89'],
    ['phone', '0098-912-111-2233', '0098-912-111-2233'],
    ['phone', 'ali9121112233x', '9121112233'],
    ['phone', '09121112233 44', '09121112233'],
    ['url', 'sara@example.com', 'sara@example.com'],
  ])('%s in «%s»', (kind, text, contact) => {
    const { hits, verdict } = checkWords(text, 'bio')
    // One contact must give one finding: the e-mail address is a single url, without a further
    // handle for the part after its @ sign.
    expect(hits.map((hit) => [hit.kind, text.slice(hit.start, hit.end)])).toEqual([[kind, contact]])
    expect(verdict).toBe('review')
  })

  test.each(['@abc', '@a.b', '0912111223', '۱۲۳۴۵۶۷۸۹۰۱۲۳۴۵۶'])('none in «%s»', (text) => expect(found(text)).toEqual([]))

  // The name field blocks any url, so an ok verdict means that the finding was dropped for lying
  // inside a game link. The same host followed by /u/sara is still reported in the table above.
  test('the app’s game links are allowed everywhere, but other links next to them are found', () => {
    const game = `https://${buildSettings.publicWebHost}/g/123456`
    expect(checkWords(`بیا ${game}`, 'name').verdict).toBe('ok')
    expect(found(`${game} t.me/x`)).toEqual(['t.me'])
  })
})

// Each part is repeated to about 100,000 characters; repeat drops the fraction of the count, so
// its length needn't divide that number evenly.
test.each([
  ['a single long word', 'کتاب'],
  ['single letters', 'a '],
  ['listed words in harmless phrases', 'می کونی، '],
  ['links', 'sara.me/x '],
  ['signs', '!@$.'],
])('checks a long text of %s to its end', (_, part) => {
  const { hits } = checkWords(`${part.repeat(100_000 / part.length)} sara.com`, 'comment')
  // Findings are sorted by their start, so the last one is the furthest into the text. For a part
  // without links, it can only be the address appended at the end.
  expect(hits.at(-1)?.w).toBe('url')
})

test('the field determines the consequence of a finding', () => {
  // These four fields stand for all the policies: username, channel and board share that of name,
  // while caption and comment share that of bio.
  const verdicts = (text: string) => (['name', 'bio', 'request', 'message'] as const).map((field) => checkWords(text, field).verdict)
  expect(verdicts('احمق')).toEqual(['block', 'review', 'review', 'ok'])
  expect(verdicts('پفیوز')).toEqual(['block', 'block', 'block', 'ok'])
  // A link is where request differs from bio: it blocks a first message, whereas a phone number
  // there leads only to review.
  expect(verdicts('t.me/x')).toEqual(['block', 'review', 'block', 'ok'])
  expect(verdicts('09121112233')).toEqual(['block', 'review', 'review', 'ok'])
})

test('a form marks only the findings that block the text', () => {
  const check = checkWords('احمق پفیوز 09121112233', 'request')
  // For a word, w is the normal form, in which letters that sound alike are unified, hence the
  // different spelling of the first one. For a contact, it is the kind.
  expect(check.hits.map(({ w }) => w)).toEqual(['اهمق', 'پفیوز', 'phone'])
  expect(blockingHits(check, 'request').map(({ w }) => w)).toEqual(['پفیوز'])
  // The consequence is worked out anew for the field given here, so a check made for request can
  // be reused: all three findings block a name, but only one blocks a request.
  expect(blockingHits(check, 'name')).toHaveLength(3)
})

// The whole result is compared, version included, so raising WORDS_VERSION means changing the
// number here as well.
test.each(['', ' \n ', '؟!… 🙂'])('finds nothing in «%s»', (text) =>
  expect(checkWords(text, 'name')).toEqual({ verdict: 'ok', hits: [], version: 1 }),
)
