import { type Bilingual, getLocale, type Locale } from '#/core/i18n/locale'
import { sampleId, toSampleId } from '#/core/net/request/sampleIds'
import { PORTRAITS, type Portrait, SCENES } from '#/core/rules/pictures'
import type { StyleLook } from '#/core/rules/styleCatalogue'
import { cityById } from '#/core/text/cities'
import { interestById } from './interests'
import type { Person } from './person'

interface Row {
  fa: string
  en: string
  gender: 'w' | 'm'
  age: number
  match: number
  city: string
  area?: Bilingual
  at?: [number, number]
  bio: Bilingual
  interests: string[]
  languages: string[]
  heightCm: number
  education: 'diploma' | 'bachelor' | 'master' | 'phd'
  /** 0: online now. */
  lastSeenMin: number
  friends: number
  friendFaces: number
  verified?: boolean
  gold?: boolean
  smokes?: boolean
  seal?: Person['seal']
  style?: StyleLook
}

/** Their match is also their strength as opponents. */
const ROWS: Row[] = [
  {
    fa: 'نیلوفر',
    en: 'Niloufar',
    gender: 'w',
    age: 23,
    match: 82,
    city: 'isfahan',
    area: { fa: 'جلفا', en: 'Jolfa' },
    at: [51.6597, 32.6362],
    bio: { fa: 'عصرها کنار زاینده‌رود راه می‌روم، با آب یا بی‌آب.', en: 'I walk by the river in the evenings, water or no water.' },
    interests: ['photo', 'cafe', 'music'],
    languages: ['fa', 'en'],
    heightCm: 165,
    education: 'bachelor',
    lastSeenMin: 0,
    friends: 12,
    friendFaces: 3,
    verified: true,
    gold: true,
    style: { name: 'name.gold', aura: 'aura.royal', entrance: 'entrance.royal' },
  },
  {
    fa: 'آیدا',
    en: 'Aida',
    gender: 'w',
    age: 24,
    match: 64,
    city: 'isfahan',
    area: { fa: 'چهارباغ', en: 'Chaharbagh' },
    at: [51.6711, 32.6533],
    bio: { fa: 'معمارم و دفترم پر از طرح درهای قدیمی است.', en: 'An architect whose notebook is full of old doors.' },
    interests: ['art', 'coffee'],
    languages: ['fa', 'en'],
    heightCm: 170,
    education: 'master',
    lastSeenMin: 0,
    friends: 4,
    friendFaces: 2,
  },
  {
    fa: 'ترانه',
    en: 'Taraneh',
    gender: 'w',
    age: 26,
    match: 91,
    city: 'tehran',
    bio: { fa: 'برای هر حالی یک فهرست پخش دارم.', en: 'I have a playlist for every mood.' },
    interests: ['music', 'books', 'film'],
    languages: ['fa', 'en', 'fr'],
    heightCm: 162,
    education: 'master',
    lastSeenMin: 45,
    friends: 9,
    friendFaces: 3,
    verified: true,
    style: { name: 'name.royal' },
  },
  {
    fa: 'سامان',
    en: 'Saman',
    gender: 'm',
    age: 27,
    match: 57,
    city: 'tehran',
    area: { fa: 'تجریش', en: 'Tajrish' },
    at: [51.4262, 35.8044],
    bio: { fa: 'جمعه‌ها پیش از آفتاب در راه توچالم.', en: 'On Fridays I’m on the mountain before the sun is.' },
    interests: ['hiking', 'football'],
    languages: ['fa'],
    heightCm: 181,
    education: 'diploma',
    lastSeenMin: 0,
    friends: 7,
    friendFaces: 2,
    smokes: true,
    seal: 'account',
    style: { name: 'name.ember', aura: 'aura.ember' },
  },
  {
    fa: 'شیرین',
    en: 'Shirin',
    gender: 'w',
    age: 29,
    match: 73,
    city: 'shiraz',
    area: { fa: 'قصردشت', en: 'Ghasrodasht' },
    at: [52.4987, 29.6336],
    bio: { fa: 'بهار که می‌شود، همه را به بوی نارنج دعوت می‌کنم.', en: 'Come in spring: the whole city smells of orange blossom.' },
    interests: ['plants', 'cooking', 'travel'],
    languages: ['fa', 'tr'],
    heightCm: 158,
    education: 'bachelor',
    lastSeenMin: 300,
    friends: 2,
    friendFaces: 1,
    verified: true,
    gold: true,
  },
  {
    fa: 'پویا',
    en: 'Pouya',
    gender: 'm',
    age: 25,
    match: 45,
    city: 'mashhad',
    area: { fa: 'سجاد', en: 'Sajjad' },
    at: [59.5532, 36.3148],
    bio: { fa: 'روزها برنامه می‌نویسم، شب‌ها شطرنج می‌بازم.', en: 'I write code by day and lose at chess by night.' },
    interests: ['tech', 'games'],
    languages: ['fa', 'en'],
    heightCm: 176,
    education: 'bachelor',
    lastSeenMin: 0,
    friends: 5,
    friendFaces: 2,
  },
  {
    fa: 'سولماز',
    en: 'Solmaz',
    gender: 'w',
    age: 22,
    match: 88,
    city: 'tabriz',
    area: { fa: 'ولیعصر', en: 'Valiasr' },
    at: [46.3502, 38.0603],
    bio: { fa: 'قهوه را تلخ می‌خورم و شوخی را جدی می‌گیرم.', en: 'I drink my coffee black and take jokes seriously.' },
    interests: ['cafe', 'standup', 'photo'],
    languages: ['fa'],
    heightCm: 160,
    education: 'bachelor',
    lastSeenMin: 0,
    friends: 15,
    friendFaces: 3,
    verified: true,
  },
  {
    fa: 'کاوه',
    en: 'Kaveh',
    gender: 'm',
    age: 31,
    match: 38,
    city: 'rasht',
    bio: { fa: 'اگر باران ببارد، چای با من.', en: 'If it rains, the tea is on me.' },
    interests: ['food', 'nature'],
    languages: ['fa', 'ar'],
    heightCm: 184,
    education: 'diploma',
    lastSeenMin: 2600,
    friends: 3,
    friendFaces: 1,
    gold: true,
    smokes: true,
  },
  {
    fa: 'گلاره',
    en: 'Golareh',
    gender: 'w',
    age: 28,
    match: 69,
    city: 'rasht',
    area: { fa: 'گلسار', en: 'Golsar' },
    at: [49.5858, 37.3052],
    bio: { fa: 'زیست‌شناسم و اسم همهٔ پرنده‌های تالاب را می‌دانم.', en: 'A biologist who knows every bird of the lagoon by name.' },
    interests: ['science', 'books'],
    languages: ['fa', 'en', 'ar'],
    heightCm: 168,
    education: 'phd',
    lastSeenMin: 0,
    friends: 6,
    friendFaces: 2,
    verified: true,
    style: { aura: 'aura.glow', entrance: 'entrance.sparks' },
  },
  {
    fa: 'حامد',
    en: 'Hamed',
    gender: 'm',
    age: 30,
    match: 52,
    city: 'ahvaz',
    area: { fa: 'کیانپارس', en: 'Kianpars' },
    at: [48.6828, 31.3494],
    bio: { fa: 'گرما را دوست ندارم، آدم‌های اینجا را چرا.', en: 'I don’t love the heat, but I love the people here.' },
    interests: ['football', 'cars'],
    languages: ['fa'],
    heightCm: 179,
    education: 'diploma',
    lastSeenMin: 620,
    friends: 1,
    friendFaces: 1,
    smokes: true,
    seal: 'good',
  },
  {
    fa: 'مهتا',
    en: 'Mahta',
    gender: 'w',
    age: 24,
    match: 77,
    city: 'kerman',
    area: { fa: 'هزار و یک شب', en: 'Hezar-o-Yek Shab' },
    at: [57.0512, 30.2904],
    bio: { fa: 'شب‌های کویر را با هیچ شهری عوض نمی‌کنم.', en: 'I wouldn’t trade a desert night for any city.' },
    interests: ['astro', 'travel', 'photo'],
    languages: ['fa', 'en'],
    heightCm: 172,
    education: 'master',
    lastSeenMin: 0,
    friends: 8,
    friendFaces: 2,
    verified: true,
  },
  {
    fa: 'ماهان',
    en: 'Mahan',
    gender: 'm',
    age: 26,
    match: 61,
    city: 'bandarabbas',
    area: { fa: 'گلشهر', en: 'Golshahr' },
    at: [56.3026, 27.1903],
    bio: { fa: 'دریا از پنجره پیداست، کار از پنجره پیدا نیست.', en: 'I can see the sea from my desk, which is bad for work.' },
    interests: ['beach', 'swimming', 'music_play'],
    languages: ['fa', 'en'],
    heightCm: 187,
    education: 'bachelor',
    lastSeenMin: 0,
    friends: 11,
    friendFaces: 3,
    smokes: true,
    style: { name: 'name.frost', aura: 'aura.frost', entrance: 'entrance.petals' },
  },
]

/** Gives everybody a portrait of about their age. None is used twice while others are left. */
function dealFaces(): string[] {
  const left = new Set(PORTRAITS)
  return ROWS.map(({ gender, age }) => {
    const findFitting = (faces: Iterable<Portrait>) =>
      [...faces].filter((face) => face.gender === gender).sort((a, b) => Math.abs(a.age - age) - Math.abs(b.age - age))
    const face = findFitting(left)[0] ?? findFitting(PORTRAITS)[0]
    if (face) left.delete(face)
    return face?.src ?? ''
  })
}

function buildPeople(locale: Locale): Person[] {
  const faces = dealFaces()
  return ROWS.map((row, k) => ({
    id: sampleId(k + 1),
    name: row[locale],
    username: row.en.toLowerCase(),
    age: row.age,
    gender: row.gender,
    photoVerified: row.verified === true,
    seal: row.seal,
    gold: row.gold === true,
    style: row.style,
    match: row.match,
    city: cityById(row.city)!.name,
    cityId: row.city,
    area: row.area ?? null,
    mutual: row.friends,
    mutualFaces: Array.from({ length: row.friendFaces }, (_, n) => faces[(k + 3 + 2 * n) % faces.length]!),
    at: row.at ?? null,
    photos: [faces[k]!, SCENES[k % SCENES.length]!.src],
    fallback: '',
    online: row.lastSeenMin === 0,
    interests: row.interests.map((id) => interestById(id)!.label),
    bio: row.bio[locale],
    lastSeenMin: row.lastSeenMin,
    heightCm: row.heightCm,
    education: row.education,
    smokes: row.smokes === true,
    languages: row.languages,
  }))
}

const built: Partial<Record<Locale, readonly Person[]>> = {}
/** The people shown while nobody is signed in, the same for all users. They are loaded on demand: see `loadSamplePeople`. */
export const samplePeople = (locale = getLocale()): readonly Person[] => (built[locale] ??= buildPeople(locale))

/** Up to `n` sample people, without the one with the id or number `skip`. The same seed returns the same people. */
export function demoPeopleFor(seed: number, skip: number, n: number): Person[] {
  const people = samplePeople()
  const start = (seed * 5) % people.length
  return [...people.slice(start), ...people.slice(0, start)].filter(({ id }) => id !== toSampleId(skip)).slice(0, n)
}
