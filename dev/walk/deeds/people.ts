import { type Deeds, pickNth, unblockedPeople } from './deed'

export const towardsPeople: Deeds = {
  follows: (phone, n) => {
    const id = pickNth(unblockedPeople(phone), n)
    if (!id) return
    const { following, follow, unfollow } = phone.app.useFollowStore.getState()
    const wanted = !following.includes(id)
    void (wanted ? follow : unfollow)(id)
    return { [`following.${id}`]: wanted }
  },
  likes: (phone, n) => {
    const id = pickNth(unblockedPeople(phone), n)
    if (!id) return
    const { ids, like, unlike } = phone.app.useLikesStore.getState()
    const wanted = !ids.includes(id)
    ;(wanted ? like : unlike)(id)
    return { [`liked.${id}`]: wanted }
  },
  blocks: (phone, n, { wishes }) => {
    const id = pickNth(phone.others, n)!
    phone.app.blockUser(id)
    // A block withdraws messages that are still being sent, the server refuses comments on a blocked user's post, and the two no longer follow
    // each other.
    wishes.ignoreNames(/^(texts\.(message|comment)|following|liked|muted)/)
    return { [`blocked.${id}`]: true }
  },
  unblocks: ({ app }, n) => {
    const id = pickNth(app.useBlocksStore.getState().ids, n)
    if (!id) return
    app.unblockUser(id)
    return { [`blocked.${id}`]: false }
  },
  mutes: (phone, n, { wishes }) => {
    const id = pickNth(unblockedPeople(phone), n)
    if (!id) return
    const { muted, mute, unmute } = phone.app.useBlocksStore.getState()
    const wanted = !muted.includes(id)
    ;(wanted ? mute : unmute)(id)
    // The server ends mutes and blocks with the same request, which also ends a block that another phone begins at the same moment.
    if (!wanted) wishes.ignoreNames(new RegExp(`^blocked\\.${id}$`))
    return { [`muted.${id}`]: wanted }
  },
}
