import { EMPTY_PERSON } from '#/people/person'
import type { Phone } from '../phone'
import { markOf } from '../wishes'
import { anyPost, type Deeds, pickNth, unblockedPeople } from './deed'

const PHOTO = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='
const POLL = { question: 'Tea?', options: ['Yes', 'No'] }

/** One of the user's posts. `isThere`: it has arrived at the server. Before that, its id is negative. */
const ownPost = ({ app }: Phone, n: number, isThere = true) =>
  pickNth(
    app.cachedPosts(app.useLocalPosts.getState().ids).filter(({ id }) => id > 0 === isThere),
    n,
  )

export const withPosts: Deeds = {
  likesPost: (phone, n) => {
    const post = anyPost(phone, n)
    if (!post) return
    const { isLikedNow, usePostActions } = phone.app
    const wanted = !isLikedNow(usePostActions.getState(), post)
    usePostActions.getState().toggleLike(post.id, post.liked)
    return { [`posts.${post.id}.liked`]: wanted }
  },
  votes: (phone, n) => {
    const post = anyPost(phone, n)
    if (!post?.vote || post.vote.mine != null) return
    phone.app.usePostActions.getState().vote(post.id, n % 2)
    return { [`voted.${post.id}`]: true }
  },
  publishes: async (phone, n, { newText }) => {
    const caption = newText('post')
    const has = (bit: number) => ((n >> bit) & 1) === 1
    const tagged = has(3) ? pickNth(unblockedPeople(phone), n >> 5) : undefined
    // Once this resolves, the post survives a restart. Until then, the user still has its draft.
    await phone.app.publishPost({
      author: { ...EMPTY_PERSON, id: phone.user.id },
      frames: Array.from({ length: has(0) ? 1 : 3 }, () => ({ cover: PHOTO })),
      caption,
      ask: has(1) ? POLL : undefined,
      cityId: has(2) ? 'tehran' : undefined,
      tags: tagged ? [{ ...EMPTY_PERSON, id: tagged }] : [],
    })
    return { [`texts.${caption}`]: caption }
  },
  givesUpPost: (phone, n) => {
    const post = ownPost(phone, n, false)
    if (!post) return
    void phone.app.deletePost(post.id)
    return { [`texts.${markOf(post.caption)}`]: null }
  },
  editsCaption: (phone, n, { wishes }) => {
    const post = ownPost(phone, n)
    if (!post) return
    const caption = `${markOf(post.caption)} edited ${n}`
    const edit = phone.app.editPost(post, { caption }).then(({ ok }) => ok)
    return wishes.expectAfter(edit, `texts.${markOf(caption)}`, caption)
  },
  editsPost: async (phone, n, { wishes }) => {
    const post = ownPost(phone, n)
    if (!post) return
    const { mediaIds = [] } = post
    const tagged = pickNth(unblockedPeople(phone), n >> 5)
    const changes = [
      { add: [{ cover: PHOTO }], keep: mediaIds, addAt: [0] },
      { keep: mediaIds.slice(1) },
      { keep: mediaIds.toReversed() },
      { vote: post.vote ? [] : POLL.options, voteQuestion: post.vote ? undefined : POLL.question },
      { mentions: tagged ? [tagged] : [] },
      { allowComments: !post.allowComments },
    ]
    const change = pickNth(changes, n)!
    // Waiting votes are dropped with the poll, even if it comes back.
    if (change.vote?.length === 0) wishes.ignoreNames(new RegExp(`^voted\\.${post.id}$`))
    await phone.app.editPost(post, change)
  },
  archivesPost: (phone, n, { wishes }) => {
    const post = ownPost(phone, n)
    if (!post) return
    // Nobody else can open an archived post, so what they do with it fails.
    wishes.ignoreNames(/^(voted|comments|texts\.comment)|liked$/)
    const archived = !post.archived
    return wishes.expectAfter(phone.app.changePost(post, { archived }), `posts.${post.id}.archived`, archived)
  },
  deletesPost: (phone, n, { wishes }) => {
    const post = ownPost(phone, n)
    if (!post) return
    // Its comments are deleted with it.
    wishes.ignoreNames(/^texts\.comment/)
    return wishes.expectAfter(phone.app.deletePost(post.id), `texts.${markOf(post.caption)}`, null)
  },
  savesDraft: async (phone, n, { newText, phones }) => {
    const { app } = phone
    const id = app.newDraftId()
    const photo = { id: `${id}-0`, kind: 'photo', cover: PHOTO } as const
    const draft = { id, at: Date.now(), items: n % 2 ? [photo] : [], caption: newText('draft'), tags: [] }
    return (await app.useDraftsStore.getState().save(draft)) ? { [`drafts.${phones.indexOf(phone)}.${id}`]: true } : undefined
  },
  deletesDraft: (phone, n, { phones }) => {
    const { app } = phone
    const draft = pickNth(app.useDraftsStore.getState().drafts, n)
    if (!draft) return
    app.useDraftsStore.getState().remove(draft.id)
    return { [`drafts.${phones.indexOf(phone)}.${draft.id}`]: false, [`texts.${draft.caption}`]: null }
  },
}
