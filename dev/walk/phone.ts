import type { startStandIn } from '../server/standIn'
import type { User } from '../server/world'
import { openWholeApp } from '../wholeApp'

export type Server = Awaited<ReturnType<typeof startStandIn>>

/** The functions and stores behind a user's taps, from the modules of one phone. */
const loadApp = async () => ({
  ...(await import('#/account/privacyStore')),
  ...(await import('#/account/profileValues')),
  ...(await import('#/account/settingsStore')),
  ...(await import('#/core/net/request/failure')),
  ...(await import('#/core/net/writing/writeQueue')),
  ...(await import('#/core/session/leaving')),
  ...(await import('#/core/session/resync')),
  ...(await import('#/core/session/tokens')),
  ...(await import('#/games/football/footballStore')),
  ...(await import('#/games/football/lobby/settings')),
  ...(await import('#/games/ludo/stall/ludoStall')),
  ...(await import('#/games/platform/hub/hubStore')),
  ...(await import('#/games/platform/hub/refreshHub')),
  ...(await import('#/games/platform/lobby/queue')),
  ...(await import('#/games/platform/reactions/gameReactions')),
  ...(await import('#/games/platform/rooms/inviteCalls')),
  ...(await import('#/games/platform/rooms/roomCalls')),
  ...(await import('#/games/yahtzee/online/OnlineYahtzeeTable')),
  ...(await import('#/games/yahtzee/online/yahtzeeCalls')),
  ...(await import('#/games/yahtzee/rules/yahtzeeScore')),
  ...(await import('#/messages/chatSettingsStore')),
  ...(await import('#/messages/store/change/messageChanges')),
  ...(await import('#/messages/store/deletedThreads')),
  ...(await import('#/messages/store/change/messageActions')),
  ...(await import('#/messages/store/messagesStore')),
  ...(await import('#/messages/store/receive/readMessages')),
  ...(await import('#/messages/store/list/applyList')),
  ...(await import('#/messages/store/list/sync')),
  ...(await import('#/messages/store/change/threadChanges')),
  ...(await import('#/notifications/notificationsStore')),
  ...(await import('#/people/blocksStore')),
  ...(await import('#/people/followStore')),
  ...(await import('#/people/likesStore')),
  ...(await import('#/account/profileStore')),
  ...(await import('#/posts/comments/commentsStore')),
  ...(await import('#/posts/compose/draftsStore')),
  ...(await import('#/posts/compose/editPost')),
  ...(await import('#/posts/compose/uploadJobsStore')),
  ...(await import('#/posts/compose/uploadQueue')),
  ...(await import('#/posts/feed/exploreFeed')),
  ...(await import('#/posts/loadMyPosts')),
  ...(await import('#/posts/localPosts')),
  ...(await import('#/posts/ownPosts')),
  ...(await import('#/posts/postActions')),
  ...(await import('#/posts/postRecords')),
  ...(await import('#/posts/visiblePosts')),
  ...(await import('#/rewards/badges/badgeStore')),
  ...(await import('#/rewards/cards/rewardCards')),
  ...(await import('#/rewards/gifts/giftCalls')),
  ...(await import('#/rewards/gifts/giftInventory')),
  ...(await import('#/rewards/gifts/giftsStore')),
  ...(await import('#/rewards/missions/missionsApi')),
  ...(await import('#/rewards/missions/missionsStore')),
  ...(await import('#/rewards/wallet/walletCalls')),
  ...(await import('#/rewards/walletStore')),
  ...(await import('#/rewards/wheel/wheelSpins')),
  ...(await import('#/safety/blocks/blockUser')),
  ...(await import('#/rewards/style/styleStore')),
})
export type App = Awaited<ReturnType<typeof loadApp>>

export type Phone = Awaited<ReturnType<typeof openPhone>>

/**
 * The whole app on a phone. `stored`: what an earlier run has stored. A guest gets the account later, with `join`. `isHasty`: the user acts
 * before the account is loaded.
 */
export async function openPhone(server: Server, user: User, stored?: Map<string, string>, isGuest = false, isHasty = false) {
  const phone = await openWholeApp(server.origin, stored, true, isHasty)
  const app = await phone.runOnPhone(loadApp)
  const signIn = (user: User) =>
    phone.runOnPhone(async () => {
      await server.signIn({ id: user.id })
      await app.resyncSession()
    })
  const isSignedIn = () => phone.runOnPhone(() => app.hasSession())
  const phoneOf = (user: User) => {
    const author = { id: user.id, username: user.username, name: user.name, avatar: '', fallback: '', gold: false, seal: null }
    // Among a thousand people, the phones would hardly ever choose the same.
    const others = [...server.standIn.world.users.keys()].filter((id) => id !== user.id).slice(0, 8)
    const restart = (isHasty = false) => openPhone(server, user, phone.kill(), !isSignedIn(), isHasty)
    const join = async () => void (isSignedIn() || (await signIn(user)))
    return { ...phone, user, others, app, author, restart, join, changeUser }
  }
  /** Another user signs in. */
  async function changeUser(next: User): Promise<ReturnType<typeof phoneOf>> {
    await signIn(next)
    return phoneOf(next)
  }
  if (!stored && !isGuest) await signIn(user)
  return phoneOf(user)
}

/** The user's own posts, and those of the feed. */
export function listedPosts(app: App) {
  const { blocks } = app.useExploreFeedStore.getState()
  const own = app.useLocalPosts.getState().ids
  return app
    .cachedPosts([...own, ...(blocks?.flatMap(({ ids }) => ids) ?? [])])
    .filter((post) => own.includes(post.id) || app.isVisible(post))
}

async function readFeed({ useExploreFeedStore }: App): Promise<void> {
  await useExploreFeedStore.getState().load()
  for (const key of Object.keys(useExploreFeedStore.getState().cursors))
    while (useExploreFeedStore.getState().cursors[key] && (await useExploreFeedStore.getState().more(key)));
}

/** Opens the screens that show posts, comments and conversations, which load them. */
export const openScreens = ({ runOnPhone, app }: Phone): Promise<unknown> =>
  runOnPhone(async () => {
    await Promise.allSettled([
      readFeed(app),
      app.useDraftsStore.getState().load(),
      app.loadMyPosts(),
      app.refreshGamesHub(),
      app.syncWheel(),
      app.loadInventory(true),
      app.loadSentGifts(true),
      app.loadMyWishes(),
      app.fetchSettings(),
      app.refreshThreads(),
    ])
    await Promise.allSettled([
      ...listedPosts(app).map(async (post) => {
        await app.useCommentsStore.getState().open(post)
        const { ids = [] } = app.useCommentsStore.getState().threads[post.id] ?? {}
        await Promise.all(ids.map((id) => app.useCommentsStore.getState().expand(post.id, id)))
      }),
      ...app.useMessages.getState().threads.map(async ({ id }) => {
        // In a long list, the app learns only then what another phone has changed far down.
        if (!app.isListed(id)) await app.refreshThread(id)
        await app.syncThread(id)
        const { messages = [] } = app.useMessages.getState().threads.find((thread) => thread.id === id) ?? {}
        await Promise.all(messages.map(({ replyTo, replyToId }) => replyToId && !replyTo && app.loadQuoted(id, replyToId)))
      }),
    ])
  })

/** The user sends again what has failed, and gives up what was refused. Returns the texts that they have given up. */
export const retryFailed = ({ runOnPhone, app }: Phone): string[] =>
  runOnPhone(() => {
    const givenUp: string[] = []
    const { threads, retry, drop } = app.useCommentsStore.getState()
    for (const [post, { by }] of Object.entries(threads))
      for (const { id, send, why, body } of Object.values(by)) {
        if (send !== 'failed') continue
        if (!why || app.isTemporary(why)) retry(Number(post), id)
        else {
          drop(Number(post), id)
          givenUp.push(body)
        }
      }
    const chats = app.useMessages.getState()
    for (const { id, messages } of chats.threads)
      for (const { id: message, state, refused, text } of messages) {
        if (state !== 'failed') continue
        if (!refused) chats.retry(id, message)
        else {
          chats.deleteMessage(id, message)
          givenUp.push(text)
        }
      }
    for (const { id, localId, phase, fail, input } of app.useUploadJobsStore.getState().jobs) {
      if (phase !== 'waiting' && phase !== 'failed') continue
      if (!fail?.refused) app.retryUpload(id)
      else {
        void app.deletePost(localId)
        givenUp.push(input.caption)
      }
    }
    return givenUp
  })

const DRAFTS = ['leave.chats', 'leave.drafts', 'leave.forms']
/** Sends what still waits, and returns the names of what is left. Drafts don't count, because only their user can send them. */
export async function sendUnsent({ runOnPhone, app }: Phone): Promise<string[]> {
  const left = await runOnPhone(() => app.sendBeforeLeaving())
  return left.flatMap(({ called, n }) => (DRAFTS.includes(called) ? [] : `${called} ${n}`))
}
