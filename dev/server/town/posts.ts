/*
 * Writes the town's posts and the reactions to them. The start publishes rounds of picture posts
 * and then question posts, and `addReactions` gives each one its views, likes, shares and comments
 * with past dates. From then on, a regular stroll adds reactions to recent posts. A user's new
 * post schedules a series of `posts.noticed` events that bring readers, and resident authors react
 * to comments under their own posts. Comments by readers come from `addComment`, which picks the
 * language, the writer and an unused line.
 */
import { SCENES, type Scene } from '#/core/rules/pictures'
import { fnv1a } from '#/lib/fnv1a'
import { CLIP_MS, CLIPS } from '../routes/clips'
import {
  type Comment,
  commentOn,
  commentsOf,
  likeComment,
  likePost,
  type Post,
  postsOf,
  publishPost,
  sharePost,
  voteOn,
} from '../routes/posts'
import type { User } from '../world'
import { friendsOf } from './bonds'
import { type Habits, type Moment, scheduleEvent } from './life'
import { CAPTIONS, commentsFor, QUESTIONS, REPLIES } from './remarks'
import { suitsTopic, tagFor } from './topics'

const HOUR = 60 * 60_000

/** Some pictures are shown as videos. */
function mediaFields({ src, hash, width, height }: Scene, { world }: Pick<Moment, 'world'>) {
  const look = { id: world.nextId(), blur: hash, w: width, h: height }
  // The file name without its ending, such as `garden` for `/scenes/garden.webp`, is what links a
  // picture to its clip.
  const name = /(\w+)\.webp$/.exec(src)?.[1] ?? ''
  if (!CLIPS.includes(name)) return { ...look, kind: 'photo', src }
  return { ...look, kind: 'video', src: `${world.root}/v1/clips/${name}.mp4`, poster: src, duration_ms: CLIP_MS }
}

/** Usually a resident whose interests fit the subject. */
function chooseWriter({ pick, random }: Moment, writers: readonly User[], topic: string): User | undefined {
  const suited = writers.filter(({ me }) => suitsTopic(topic, me.interests as string[]))
  // If nobody suits the topic, the choice falls to all writers, so the result is undefined only
  // when that list is empty.
  return (random() < 0.9 && pick(suited)) || pick(writers)
}

/** A resident's comment that fits the post. No comment is repeated. */
function addComment(moment: Moment, post: Post, at?: number): Comment | undefined {
  const { world, people, pick } = moment
  const author = world.users.get(post.author)
  const lang = author?.ways?.lang ?? author?.lang ?? 'fa'
  const here = [...commentsOf(world).values()].filter((comment) => comment.post === post.id)
  // The post's author and everyone who has commented are left out, so a resident comments on a
  // post here at most once.
  const heard = new Set(here.map((comment) => comment.author)).add(post.author)
  const writer = pick(people.filter(({ id, ways }) => ways!.lang === lang && !ways!.onlyLikes && !heard.has(id)))
  const body = pick(commentsFor(lang, post).filter((line) => !here.some((comment) => comment.body === line)))
  // Undefined means that no writer or no unused line is left for this post.
  return writer && body ? commentOn(moment, post, writer, body, null, at) : undefined
}

/** Each resident likes only some posts, and always the same ones. */
const isLikedBy = ({ id }: Post, reader: User) => fnv1a(`${id} ${reader.id}`) % 100 < 15 + (fnv1a(`${id}`) % 45)

/** Some residents only view the post. */
function addViewers({ people, pick }: Moment, post: Post): void {
  for (const person of [pick(people), pick(people)]) if (person) post.viewers.add(person.id)
}

/** The views, likes and comments of a post since it was published. */
function addReactions(moment: Moment, post: Post, author: User): void {
  const { world, people, random, pick } = moment
  // Lies between 0.04 and 0.54. The cube keeps most posts modest: a draw of 0.5 gives about 0.10,
  // which becomes 0.26 for the author's friends.
  const appeal = 0.04 + random() ** 3 * 0.5
  const friends = new Set(friendsOf(world, author).map(({ id }) => id))
  for (const person of people) {
    const interest = appeal * (friends.has(person.id) ? 2.5 : 1)
    if (random() < interest + 0.25) post.viewers.add(person.id)
    if (person !== author && random() < interest) likePost(moment, post, person)
  }
  // Sharers are taken from those who like the post, at most a fifth of them: 30 likes and a draw
  // of 0.5 give 3.
  for (const id of [...post.likes].slice(0, Math.floor(post.likes.size * random() * 0.2))) sharePost(post, { id })
  // Comments grow with the likes: 28 likes give 2 or 3.
  for (let left = Math.floor(random() * 2 + post.likes.size / 14); left > 0; left--) {
    // At most nine hours after the post, and at least a minute ago, so no comment lies in the
    // future. The reply below may be as recent as 30 seconds ago and therefore never precedes its
    // comment.
    const at = Math.round(Math.min(post.at + random() * 9 * HOUR, Date.now() - 60_000))
    const comment = addComment(moment, post, at)
    // The shortage would last for the rest of the loop, so further attempts are pointless.
    if (!comment) break
    for (const person of people) if (random() < 0.02) comment.likes.add(person.id)
    if (random() < 0.4) comment.likes.add(author.id)
    if (random() < 0.35)
      commentOn(
        moment,
        post,
        author,
        pick(REPLIES[author.ways!.lang])!,
        comment,
        Math.round(Math.min(at + random() * HOUR, Date.now() - 30_000)),
      )
  }
}

export const posts: Habits = {
  name: 'posts',
  startTown(moment) {
    const { world, people, random, pick } = moment
    const writers = people.filter(({ ways }) => !ways!.onlyLikes)
    const authors = { fa: writers.filter(({ ways }) => ways!.lang === 'fa'), en: writers.filter(({ ways }) => ways!.lang === 'en') }
    // In rounds, so that a picture repeats only after all others.
    let at = Date.now() - 4 * 60_000
    /** Every topic's tag has results in both languages. */
    const tagged = new Set<string>()
    for (const round of [0, 1, 2]) {
      // Copies, because `splice` below removes each caption it draws. Every round starts with the
      // full lists.
      const captions = { fa: [...CAPTIONS.fa], en: [...CAPTIONS.en] }
      for (const [k, scene] of [...SCENES].sort(() => random() - 0.5).entries()) {
        // Two of three posts are Persian. The second round swaps the languages, and the last one has its own captions.
        const lang = (k % 3 === 2) === (round === 1) ? 'fa' : 'en'
        const author = chooseWriter(moment, authors[lang], scene.topic)
        // Gives undefined once the language's captions have run out. In the last round that skips
        // the scene, so the captions limit its length.
        const own = captions[lang].splice(Math.floor(random() * captions[lang].length), 1)[0]
        const caption = round < 2 ? scene[lang] : own
        if (!author || caption === undefined) continue
        const more = k % 7 === 3 ? SCENES.filter((other) => other.topic === scene.topic && other !== scene).slice(0, 2) : []
        // Goes back 0.3 to 2.3 hours per post, so the posts are published from newest to oldest.
        // Skipped scenes leave no gap, since they never get here.
        at -= Math.round((0.3 + random() * 2) * HOUR)
        const tag = tagFor(scene.topic, lang)
        // Even positions carry the tag. Odd ones do so only if the tag hasn't been used yet, which
        // gives each tag at least one result.
        const writesTag = k % 2 === 0 || !tagged.has(tag)
        tagged.add(tag)
        const post = publishPost(world, author, {
          caption: writesTag ? caption + tag : caption,
          topic: scene.topic,
          media: [scene, ...more].map((picture) => mediaFields(picture, moment)),
          at,
          allow_comments: random() > 0.04,
        })
        addReactions(moment, post, author)
      }
    }
    for (const lang of ['fa', 'en'] as const)
      for (const { topic, caption, question, options } of QUESTIONS[lang]) {
        const author = chooseWriter(moment, authors[lang], topic)
        const scene = pick(SCENES.filter((picture) => picture.topic === topic)) ?? pick(SCENES)
        if (!author || !scene) continue
        // The exponent favours the first options: with four of them, the first gets about 37% of
        // the votes instead of 25%. The index stays below the length because the draw is below 1.
        const votes = people.flatMap((person) => (random() < 0.3 ? [{ person, option: Math.floor(random() ** 1.4 * options.length) }] : []))
        const post = publishPost(world, author, {
          caption,
          topic,
          media: [mediaFields(scene, moment)],
          at: Math.round(Date.now() - random() * 60 * HOUR),
          vote: { question, options, votes: new Map(), closes_at: null },
        })
        for (const { person, option } of votes) voteOn(post, person, option)
        addReactions(moment, post, author)
      }
  },
  every: {
    /** New comments and likes under the latest posts, the users' own first. */
    stroll: [
      45,
      (moment) => {
        const { world, people, visitors, pick, random } = moment
        const recent = [...postsOf(world).values()].filter(({ state }) => state === 'live').slice(-40)
        const own = recent.filter(({ author }) => visitors.some(({ id }) => id === author))
        // Half of the strolls prefer a present user's post. If there is none, any recent post will
        // do.
        const post = (random() < 0.5 && pick(own)) || pick(recent)
        const reader = pick(people)
        if (!post || !reader) return
        // The answer depends on the two ids and not on chance, so repeated strolls don't slowly
        // turn everyone into a liker. Each post has its own threshold, from 15 to 59 percent.
        if (isLikedBy(post, reader)) likePost(moment, post, reader)
        if (post.allow_comments && random() < 0.2) addComment(moment, post)
        addViewers(moment, post)
      },
    ],
  },
  on: {
    /** A user's new post gets its first viewers within minutes. */
    'posts.published'({ world, random }, { post }: { post: number }) {
      // The first event comes after 3 seconds and the ninth after 35 to 211. Each delay has its
      // own draw, so they may overtake one another.
      for (let k = 0; k < 9; k++) scheduleEvent(world, 'posts.noticed', 3 + k * (4 + random() * 22), { post })
    },
    'posts.noticed'(moment, { post: id }: { post: number }) {
      const { world, people, pick, random } = moment
      const post = postsOf(world).get(id)
      const author = world.users.get(post?.author ?? 0)
      // An author without resident friends gets a reader only from the other 30% of the events,
      // about three of nine.
      const reader = author && pick(random() < 0.7 ? friendsOf(world, author).filter(({ ways }) => ways) : people)
      if (!post || !reader) return
      likePost(moment, post, reader)
      if (post.allow_comments && random() < 0.4) addComment(moment, post)
      addViewers(moment, post)
    },
    /** The author answers questions in the comments. */
    'posts.commented'(moment, { comment: id }: { comment: number }) {
      const { world, pick, random } = moment
      const comment = commentsOf(world).get(id)
      const post = comment && postsOf(world).get(comment.post)
      const author = world.users.get(post?.author ?? 0)
      // Real authors answer for themselves. Comments by the author are skipped, or the replies
      // written below could be answered in turn.
      if (!comment || comment.removed || !post || !author?.ways || author.id === comment.author) return
      likeComment(moment, comment, author)
      // The like above is all that comes from authors who never write, and from the others in a
      // quarter of the cases.
      if (author.ways.onlyLikes || random() < 0.25) return
      commentOn(moment, post, author, pick(REPLIES[author.ways.lang])!, comment)
    },
  },
}
