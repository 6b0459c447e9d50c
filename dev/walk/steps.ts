import { mulberry32 } from '#/lib/mulberry32'
import { DAY, SECOND } from '#/lib/time'
import { EMPTY_PERSON } from '#/people/person'
import { listedPosts, lookAround, type Phone } from './phone'
import type { Town } from './town'

/** `who`: the number of a phone. `n` chooses among what is there at that moment. */
export interface Step {
  who: number
  what: string
  n: number
}

const pick = <T>(list: readonly T[], n: number): T | undefined => list[n % list.length]

/** The people whom the user hasn't blocked. */
const people = ({ others, app }: Phone) => others.filter((id) => !app.useBlocksStore.getState().ids.includes(id))
const ownPosts = ({ app }: Phone) => app.postsNow(app.useLocalPosts.getState().ids)

function talk(phone: Phone, n: number) {
  const { threads, ...chat } = phone.app.useMessages.getState()
  const thread = pick(
    threads.filter(({ blocked, request, official }) => !blocked && !request && !official),
    n,
  )
  return { id: thread?.id ?? 0, messages: thread?.messages.filter(({ deleted, kind }) => !deleted && !kind).slice(-6) ?? [], ...chat }
}
function comments(phone: Phone, n: number) {
  const post = pick(listedPosts(phone.app), n)
  const { threads, ...talk } = phone.app.useCommentsStore.getState()
  const lines = Object.values(threads[post?.id ?? 0]?.by ?? {}).filter(({ removed }) => !removed)
  return { post, lines, ...talk }
}

const PHOTO = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='

type Deed = (phone: Phone, n: number, town: Town) => unknown

/** What a user does, and how often in comparison with the others. */
const DEEDS: Record<string, [share: number, run: Deed]> = {
  follows: [
    6,
    (phone, n) => {
      const id = pick(people(phone), n)
      const { following, follow, unfollow } = phone.app.useFollowStore.getState()
      if (id) void (following.includes(id) ? unfollow : follow)(id)
    },
  ],
  likes: [
    3,
    (phone, n) => {
      const id = pick(people(phone), n)
      const { ids, like, unlike } = phone.app.useLikesStore.getState()
      if (id) (ids.includes(id) ? unlike : like)(id)
    },
  ],
  blocks: [2, (phone, n) => phone.app.blockUser(pick(phone.others, n)!)],
  unblocks: [
    3,
    (phone, n) => {
      const id = pick(phone.app.useBlocksStore.getState().ids, n)
      if (id) phone.app.unblockUser(id)
    },
  ],

  writes: [
    10,
    (phone, n) => {
      const { id, send } = talk(phone, n)
      send(id, `message ${n}`)
    },
  ],
  edits: [
    3,
    (phone, n) => {
      const { id, messages, edit } = talk(phone, n)
      const own = pick(
        messages.filter(({ mine }) => mine),
        n >> 4,
      )
      if (own) edit(id, own.id, `${own.text.fa}!`)
    },
  ],
  deletes: [
    3,
    (phone, n) => {
      const { id, messages, deleteMessage } = talk(phone, n)
      deleteMessage(id, pick(messages, n >> 4)?.id ?? '')
    },
  ],
  reacts: [
    3,
    (phone, n) => {
      const { id, messages, react } = talk(phone, n)
      react(id, pick(messages, n >> 4)?.id ?? '', pick(['love', 'fire'], n >> 8)!)
    },
  ],
  reads: [
    4,
    (phone, n) => {
      const { id, read } = talk(phone, n)
      read(id)
    },
  ],
  mutesChat: [
    1,
    (phone, n) => {
      const { id, toggleMute } = talk(phone, n)
      toggleMute(id)
    },
  ],
  archivesChat: [
    2,
    (phone, n) => {
      const { id, toggleArchive } = talk(phone, n)
      toggleArchive(id)
    },
  ],
  deletesChat: [
    1,
    (phone, n) => {
      const { id, clearThread } = talk(phone, n)
      if (id) clearThread(id)
    },
  ],

  likesPost: [
    6,
    (phone, n) => {
      const post = pick(listedPosts(phone.app), n)
      if (post) phone.app.usePostActions.getState().toggleLike(post.id, post.liked)
    },
  ],
  publishes: [
    2,
    ({ app, user }, n) =>
      app.publishPost({ author: { ...EMPTY_PERSON, id: user.id }, frames: [{ cover: PHOTO }], caption: `post ${n}`, tags: [] }),
  ],
  editsPost: [
    2,
    (phone, n) => {
      const post = pick(ownPosts(phone), n)
      if (post) void phone.app.editPost(post, { caption: `caption ${n}` })
    },
  ],
  archivesPost: [
    2,
    (phone, n) => {
      const post = pick(ownPosts(phone), n)
      if (post) void phone.app.changePost(post, { archived: !post.archived })
    },
  ],
  deletesPost: [
    1,
    (phone, n) => {
      const post = pick(ownPosts(phone), n)
      if (post) void phone.app.deletePost(post)
    },
  ],
  comments: [
    6,
    (phone, n) => {
      const { post, write } = comments(phone, n)
      if (post) write(post.id, { body: `comment ${n}`, parent: null, author: phone.author })
    },
  ],
  replies: [
    4,
    (phone, n) => {
      const { post, lines, write } = comments(phone, n)
      const line = pick(lines, n >> 4)
      if (line) write(post!.id, { body: `reply ${n}`, parent: line.parent ?? line.id, author: phone.author })
    },
  ],
  likesComment: [
    4,
    (phone, n) => {
      const { post, lines, like } = comments(phone, n)
      const line = pick(
        lines.filter(({ send }) => send === 'ok'),
        n >> 4,
      )
      if (line) like(post!.id, line.id)
    },
  ],
  deletesComment: [
    3,
    (phone, n) => {
      const { post, lines, remove } = comments(phone, n)
      const line = pick(
        lines.filter(({ mine }) => mine),
        n >> 4,
      )
      if (line) void remove(post!.id, line.id)
    },
  ],

  buysDice: [2, ({ app }) => app.useWalletStore.getState().buyDice('obsidian', 450)],
  buysReaction: [2, ({ app }, n) => app.useReactionsStore.getState().buy(pick(['cool', 'love'] as const, n)!)],
  rentsForCoins: [3, (phone, _, town) => town.noteTap(phone) && phone.app.useStyleStore.getState().rent('aura.glow', '')],
  rentsForGems: [2, (phone, _, town) => town.noteTap(phone) && phone.app.useStyleStore.getState().rent('name.gold', '')],
  swapsGems: [4, (phone, _, town) => town.noteTap(phone) && void phone.app.exchangeGems(1)],
  givesGift: [
    3,
    (phone, n, town) => {
      const id = pick(people(phone), n)
      if (!id) return
      town.noteTap(phone)
      const { sendGift, applyWalletDelta } = phone.app
      const askedAt = performance.now()
      void sendGift(id, pick(['tea', 'rose'], n >> 4)!).then((sent) => {
        if (sent.ok) applyWalletDelta({ coins: sent.coins, diamonds: sent.gems }, askedAt)
      })
    },
  ],
  wishes: [
    2,
    async ({ app }, n) => {
      const gift = pick(['tea', 'rose', 'cake'], n)!
      if (!(await app.loadMyWishes())) return
      const { wishes } = app.useGiftsStore.getState()
      void app.saveWishes(wishes.includes(gift) ? wishes.filter((one) => one !== gift) : [...wishes, gift])
    },
  ],
  claims: [
    3,
    async ({ app }, n) => {
      await app.sendMissionEvent('radar.open')
      const id = pick(app.useMissionsStore.getState().claim, n)
      if (id) void app.claimMission(id)
    },
  ],
  spins: [
    2,
    async ({ app }) => {
      const spin = await app.spinWheel(0)
      if (spin.ok) app.applySpinResult(spin.result)
    },
  ],

  writesBio: [1, ({ app }, n) => app.useProfileStore.getState().setBio(`bio ${n}`)],
  choosesInterest: [2, ({ app }, n) => app.useProfileStore.getState().toggleInterest(pick(['music', 'film', 'books'], n)!)],
  choosesTheme: [1, ({ app }, n) => app.useSettingsStore.getState().setTheme(pick(app.THEMES, n)!)],
  choosesKey: [1, ({ app }, n) => app.useChatSettingsStore.getState().set({ enterSends: n % 2 === 1 })],
  choosesNews: [1, ({ app }, n) => app.useNotificationsStore.getState().setChannel('promos', n % 2 === 1)],
  hidesAge: [1, ({ app }, n) => app.usePrivacyStore.getState().setShowAge(n % 2 === 1)],
  hidesPresence: [1, ({ app }, n) => app.usePrivacyStore.getState().setShowOnline(n % 2 === 1)],

  looksAround: [4, (phone) => void lookAround(phone)],
  losesReplies: [8, (phone, n) => phone.loseReply(1 + (n % 4))],
  leavesNetwork: [5, (phone) => phone.setOnLine(false)],
  findsNetwork: [8, (phone) => phone.setOnLine(true)],
}

/** What happens to the phones and the server, and what Mina does. She has no phone here. */
const EVENTS: Record<string, [share: number, run: (town: Town, step: Step) => unknown]> = {
  restarts: [1, (town, { who }) => town.restart(who)],
  changesUser: [1, (town, { who }) => town.handOver(who)],
  newDay: [2, (town) => town.pass(DAY)],
  serverFails: [4, ({ server }, { n }) => server.standIn.trouble({ status: 503, times: 1 + (n % 3) })],
  socketsBreak: [2, ({ server }) => server.standIn.realtime.cut()],
  quiet: [12, (town) => town.quiet()],

  minaWrites: [
    4,
    (town, { n }) => town.askAsMina(`POST /conversations/${pick(town.chats, n)}/messages`, { kind: 'text', text: `mina ${n}` }),
  ],
  minaPublishes: [2, (town, { n }) => town.publish(`mina ${n}`)],
  minaLikes: [2, (town, { n }) => town.askAsMina(`POST /posts/${pick(town.posts, n)}/like`)],
  minaComments: [3, (town, { n }) => town.askAsMina('POST /comments', { post_id: pick(town.posts, n), body: `mina ${n}` })],
  minaFollows: [2, (town, { who }) => town.askAsMina(`POST /users/${town.phones[who]!.user.id}/follow`)],
  minaBlocks: [1, (town, { who }) => town.askAsMina('POST /blocks', { user_id: town.phones[who]!.user.id, kind: 'block' })],
  minaUnblocks: [2, (town, { who }) => town.askAsMina(`DELETE /blocks/${town.phones[who]!.user.id}`)],
}

const lots = Object.entries({ ...DEEDS, ...EVENTS }).flatMap(([what, [share]]) => Array<string>(share).fill(what))

/** Random steps. The same seed gives the same ones. */
export function wayOf(seed: number, length: number): Step[] {
  const random = mulberry32(seed)
  const number = (below: number) => Math.floor(random() * below)
  return Array.from({ length }, () => ({ who: number(3), what: lots[number(lots.length)]!, n: number(1 << 16) }))
}

export async function take(town: Town, step: Step): Promise<void> {
  town.pass(SECOND)
  const phone = town.phones[step.who]!
  const [, deed] = DEEDS[step.what] ?? []
  if (deed) await phone.on(() => deed(phone, step.n, town))
  else await EVENTS[step.what]![1](town, step)
}
