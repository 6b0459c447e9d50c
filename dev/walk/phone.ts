import type { startStandIn } from '../server/standIn'
import type { User } from '../server/world'
import { openWholeApp } from '../wholeApp'

export type Server = Awaited<ReturnType<typeof startStandIn>>

/** What a user's taps call, from the modules of one phone. */
const loadApp = async () => ({
  ...(await import('#/account/privacyStore')),
  ...(await import('#/account/settingsStore')),
  ...(await import('#/core/net/failure')),
  ...(await import('#/core/net/leaving')),
  ...(await import('#/core/net/resync')),
  ...(await import('#/games/platform/hub/refreshHub')),
  ...(await import('#/games/platform/reactions/gameReactions')),
  ...(await import('#/messages/chatSettingsStore')),
  ...(await import('#/messages/store/messagesStore')),
  ...(await import('#/messages/store/sync')),
  ...(await import('#/messages/store/threadWishes')),
  ...(await import('#/notifications/notificationsStore')),
  ...(await import('#/people/blocksStore')),
  ...(await import('#/people/followStore')),
  ...(await import('#/people/likesStore')),
  ...(await import('#/people/profileStore')),
  ...(await import('#/posts/comments/commentsStore')),
  ...(await import('#/posts/compose/editPost')),
  ...(await import('#/posts/compose/uploadQueue')),
  ...(await import('#/posts/feed/exploreFeed')),
  ...(await import('#/posts/localPosts')),
  ...(await import('#/posts/ownPosts')),
  ...(await import('#/posts/postActions')),
  ...(await import('#/posts/postRecords')),
  ...(await import('#/posts/visiblePosts')),
  ...(await import('#/rewards/gifts/giftCalls')),
  ...(await import('#/rewards/gifts/giftInventory')),
  ...(await import('#/rewards/gifts/giftsStore')),
  ...(await import('#/rewards/missions/missionsApi')),
  ...(await import('#/rewards/missions/missionsStore')),
  ...(await import('#/rewards/wallet/askWallet')),
  ...(await import('#/rewards/walletStore')),
  ...(await import('#/rewards/wheel/wheelSpins')),
  ...(await import('#/safety/blocks/blockUser')),
  ...(await import('#/ui/identity/styleStore')),
})
export type App = Awaited<ReturnType<typeof loadApp>>

export type Phone = Awaited<ReturnType<typeof openPhone>>

/** The whole app on a phone whose user is signed in. `stored`: what an earlier run has stored. */
export async function openPhone(server: Server, user: User, stored?: Map<string, string>) {
  const phone = await openWholeApp(server.origin, stored)
  const app = await phone.on(loadApp)
  const enter = (user: User) =>
    phone.on(async () => {
      await server.signIn({ id: user.id })
      await app.resyncSession()
    })
  const usedBy = (user: User) => {
    const author = { id: user.id, username: user.username, name: user.name, avatar: '', fallback: '', gold: false, seal: null }
    const others = [...server.standIn.world.users.keys()].filter((id) => id !== user.id)
    return { ...phone, user, others, app, author, restart: () => openPhone(server, user, phone.kill()), giveTo }
  }
  /** Another user signs in. */
  async function giveTo(next: User): Promise<ReturnType<typeof usedBy>> {
    await phone.on(() => app.sendBeforeLeaving())
    await enter(next)
    return usedBy(next)
  }
  if (!stored) await enter(user)
  return usedBy(user)
}

/** The user's own posts, and those of the feed. */
export function listedPosts(app: App) {
  const { blocks } = app.useExploreFeedStore.getState()
  const own = app.useLocalPosts.getState().ids
  return app.postsNow([...own, ...(blocks?.flatMap(({ ids }) => ids) ?? [])]).filter((post) => own.includes(post.id) || app.isVisible(post))
}

/** Opens the screens that show posts, comments and conversations, which load them. */
export const lookAround = ({ on, app }: Phone): Promise<unknown> =>
  on(async () => {
    await Promise.allSettled([
      app.useExploreFeedStore.getState().load(),
      app.loadMyPosts(),
      app.refreshGamesHub(),
      app.syncWheel(),
      app.loadInventory(true),
      app.loadSentGifts(true),
      app.loadMyWishes(),
      app.refreshThreads(),
    ])
    await Promise.allSettled([
      ...listedPosts(app).map(async (post) => {
        await app.useCommentsStore.getState().open(post)
        const { ids = [] } = app.useCommentsStore.getState().threads[post.id] ?? {}
        await Promise.all(ids.map((id) => app.useCommentsStore.getState().expand(post.id, id)))
      }),
      ...app.useMessages.getState().threads.map(({ id }) => app.syncThread(id)),
    ])
  })

/** The user sends again what has failed, and gives up what was refused. */
export const tryAgain = ({ on, app }: Phone): void =>
  on(() => {
    const { threads, retry, drop } = app.useCommentsStore.getState()
    for (const [post, { by }] of Object.entries(threads))
      for (const { id, send, why } of Object.values(by))
        if (send === 'failed') (why && !app.isTemporary(why) ? drop : retry)(Number(post), id)
    const chats = app.useMessages.getState()
    for (const { id, messages } of chats.threads)
      for (const message of messages) if (message.state === 'failed') (message.refused ? chats.deleteMessage : chats.retry)(id, message.id)
  })
