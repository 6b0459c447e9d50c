import { type Bilingual, getLocale, type Locale } from '#/core/i18n/locale'
import { sampleId, toSampleId } from '#/core/net/request/sampleIds'
import { SCENES } from '#/core/rules/pictures'
import { MINUTE } from '#/lib/time'
import type { Person } from '#/people/person'
import { samplePeople } from '#/people/samplePeople'
import { scene } from '#/ui/kit/pictures/scene'
import { DEMO_TAGS } from './exploreTopics'
import type { ExploreBlock, Post, TopComment, TopReply } from './post'

interface Row {
  /** The file name of one of the drawn scenes. */
  picture: string
  /** The author's number, counted from 1. */
  author: number
  views: number
  likes: number
  comments: number
  /** A video's length in seconds. */
  video?: number
  sound?: string
  vote?: { ask: Bilingual; options: { label: Bilingual; votes: number }[] }
}

const ROWS: readonly Row[] = [
  { picture: 'yazd', author: 3, views: 4820, likes: 240, comments: 12, sound: 'kv:shur' },
  { picture: 'guitar', author: 1, views: 12_400, likes: 412, comments: 12, video: 24 },
  { picture: 'breakfast', author: 5, views: 1180, likes: 89, comments: 6 },
  { picture: 'cat', author: 7, views: 2340, likes: 156, comments: 11 },
  { picture: 'forest', author: 9, views: 960, likes: 74, comments: 9, sound: 'kv:tapesh' },
  { picture: 'umbrellas', author: 2, views: 8730, likes: 534, comments: 12 },
  { picture: 'hike', author: 4, views: 5410, likes: 318, comments: 12 },
  { picture: 'camera', author: 6, views: 1420, likes: 112, comments: 8 },
  { picture: 'books', author: 8, views: 880, likes: 67, comments: 5, sound: 'kv:nimeshab' },
  {
    picture: 'market',
    author: 10,
    views: 6250,
    likes: 389,
    comments: 12,
    video: 18,
    vote: {
      ask: { fa: 'اول سراغ کدام می‌روید؟', en: 'Which would you go for first?' },
      options: [
        { label: { fa: 'انار', en: 'Pomegranates' }, votes: 512 },
        { label: { fa: 'خرمالو', en: 'Persimmons' }, votes: 388 },
        { label: { fa: 'پرتقال', en: 'Oranges' }, votes: 141 },
      ],
    },
  },
  { picture: 'roadtrip', author: 12, views: 1640, likes: 128, comments: 12 },
]

/** Fit any picture. */
const STOCK_COMMENTS: readonly Bilingual[] = [
  { fa: 'چه نوری!', en: 'That light!' },
  { fa: 'من را هم دعوت کنید.', en: 'Invite me next time.' },
  { fa: 'این یکی را قاب کنید.', en: 'Frame this one.' },
  { fa: 'دلم باز شد، ممنون.', en: 'This made my day, thank you.' },
  { fa: 'بهترین چیزی که امروز دیدم.', en: 'Best thing I’ve seen today.' },
  { fa: 'هر بار بهتر از قبل.', en: 'Better every time.' },
  { fa: 'کیف کردم!', en: 'Love it!' },
  { fa: 'ساده و قشنگ.', en: 'Simple and lovely.' },
  { fa: 'همین حالا برای خواهرم فرستادم.', en: 'Just sent this to my sister.' },
  { fa: 'یک دل سیر نگاه کردم.', en: 'I looked at this for a long while.' },
  { fa: 'قصه‌اش را هم بگویید.', en: 'Now tell us the story.' },
  { fa: 'بعدی را کی می‌گذارید؟', en: 'When’s the next one?' },
]
const STOCK_REPLIES: readonly Bilingual[] = [
  { fa: 'موافقم.', en: 'Agreed.' },
  { fa: 'دفعهٔ بعد، حتماً.', en: 'Next time, for sure.' },
  { fa: 'لطف دارید.', en: 'You’re kind.' },
  { fa: 'دقیقاً.', en: 'Exactly.' },
  { fa: 'من هم می‌خواستم همین را بگویم.', en: 'I was about to say the same.' },
  { fa: 'خبرتان می‌کنم.', en: 'I’ll let you know.' },
]

/** Returns an entry of a list that repeats endlessly. */
const repeatingItem = <T>(list: readonly T[], k: number): T => list[k % list.length]!

const faceOf = ({ username = '', photos, fallback, style, gold }: Person) => ({ username, photo: photos[0] ?? '', fallback, style, gold })

/** Comments by the sample people who come after the author in their list. */
function commentsOf(place: number, { author, likes, comments }: Row, locale: Locale): TopComment[] {
  const people = samplePeople(locale)
  const replyTo = (t: number, k: number): TopReply => ({
    ...faceOf(repeatingItem(people, author + 3 + t + k)),
    body: repeatingItem(STOCK_REPLIES, place + 2 * t + k)[locale],
    ago: ((t + 1) * 31 + k * 9) * MINUTE,
    likes: Math.round(likes / (40 + 20 * k)),
  })
  return Array.from({ length: comments }, (_, t) => {
    const writer = repeatingItem(people, author + t)
    return {
      ...faceOf(writer),
      name: writer.name,
      seal: writer.seal ?? (writer.photoVerified ? 'photo' : undefined),
      photoVerified: writer.photoVerified,
      body: repeatingItem(STOCK_COMMENTS, place * 3 + t)[locale],
      ago: ((t + 1) * 47 + (place % 5) * 11) * MINUTE,
      likes: Math.round(likes / (14 + 9 * t)),
      ownerLiked: t === 0 && comments > 1,
      replies: Array.from({ length: [2, 0, 1][t] ?? 0 }, (_, k) => replyTo(t, k)),
    }
  })
}

function buildSamplePost(row: Row, k: number, locale: Locale): Post {
  const place = k + 1
  const picture = SCENES.find(({ src }) => src.endsWith(`/${row.picture}.webp`))
  const top = commentsOf(place, row, locale)
  return {
    id: sampleId(place),
    kind: row.video ? 'video' : 'photo',
    duration: row.video,
    src: picture?.src ?? '',
    blur: picture?.hash,
    w: picture?.width,
    h: picture?.height,
    art: scene(place),
    caption: picture?.[locale] ?? '',
    author: samplePeople(locale)[row.author - 1]!,
    views: row.views,
    likes: row.likes,
    comments: top.length,
    shares: Math.max(1, Math.round(top.length * 0.7)),
    liked: place % 4 === 0,
    top,
    allowComments: true,
    hashtags: DEMO_TAGS.filter(({ posts }) => posts.includes(place)).map(({ label }) => label.fa.slice(1)),
    sound: row.sound ? { id: row.sound, offset: 0 } : undefined,
    vote: row.vote && {
      ask: row.vote.ask[locale],
      options: row.vote.options.map(({ label, votes }) => ({ label: label[locale], votes })),
    },
  }
}

const built: Partial<Record<Locale, readonly Post[]>> = {}
export const samplePosts = (locale = getLocale()): readonly Post[] =>
  (built[locale] ??= ROWS.map((row, k) => buildSamplePost(row, k, locale)))

/** The content of the explore tab before the user has signed in. */
export function sampleBlocks(locale: Locale): readonly ExploreBlock[] {
  const posts = samplePosts(locale)
  return [
    { key: 'hot', title: 'explore.hot', hint: 'explore.hot.hint', fresh: 5, posts: [...posts.slice(0, 4), 'ad', posts[4]!] },
    { key: 'week', title: 'explore.week', hint: 'explore.week.hint', fresh: posts.length - 5, posts: posts.slice(5) },
  ]
}

// These also accept the numbers from 1 on.
export const demoPostById = (id: number): Post | undefined => samplePosts().find((post) => post.id === toSampleId(id))
export const demoPostsByAuthor = (person: number): Post[] => samplePosts().filter(({ author }) => author.id === toSampleId(person))
export const demoPostsBySound = (sound: string): Post[] => samplePosts().filter((post) => post.sound?.id === sound)
