import { onNewDay } from '#/core/clock/newDay'
import { mayLack } from '#/core/net/request/topics'
import { perUserMemory } from '#/core/storage/persistedStore'
import { numberOf } from '#/lib/readFields'
import { isBlocked, onBlocksChanged } from '#/people/blocked'
import { onFollow, pendingFollows, useFollowStore } from '#/people/followStore'
import { type PeopleList, type PeopleListKind, usePeopleListsStore } from '#/people/peopleListsStore'
import { type Counts, useCountsStore } from './countsStore'

/** How a follow or unfollow changes the user's own counts. */
function countFollow({ id, follows }: { id: number; follows: boolean }): Partial<Counts> {
  const change = follows ? 1 : -1
  return { following: change, friends: useFollowStore.getState().followers.includes(id) ? change : 0 }
}

/** How much people whom the user has blocked have added to the server's counts, as far as the loaded lists show it. */
const hidden = perUserMemory(() => ({ likes: 0, views: 0, viewsToday: 0 }))
const withoutBlocked = <Some extends Partial<Counts>>(counts: Some): Some => {
  const less = { ...counts }
  for (const [name, count] of Object.entries(hidden()) as [keyof Counts, number][])
    if (less[name] !== undefined) less[name] = Math.max(0, less[name] - count)
  return less
}

function hideBlocked(): void {
  const { lists } = usePeopleListsStore.getState()
  const blockedIn = (kind: PeopleListKind) => lists[kind].people.filter(({ id }) => isBlocked(id))
  const before = { ...hidden() }
  const { likes, views, viewsToday } = Object.assign(hidden(), {
    likes: blockedIn('likes').length,
    views: blockedIn('views').reduce((sum, { visit }) => sum + (visit?.n ?? 1), 0),
    viewsToday: blockedIn('views_today').length,
  })
  const change = { likes: before.likes - likes, views: before.views - views, viewsToday: before.viewsToday - viewsToday }
  if (change.likes || change.views || change.viewsToday) useCountsStore.getState().bump(change)
}

/** People whom the user blocks no longer follow the user. The user's own follows are counted by `countFollow`. */
function subtractFollowers(followers: readonly number[], before: readonly number[]): void {
  if (followers === before) return
  const lost = before.filter((id) => isBlocked(id) && !followers.includes(id)).length
  if (lost) useCountsStore.getState().bump({ followers: -lost })
}

/** The counts of a response, without those that may lack a change of the user. The shown ones already contain it. */
function currentCounts(received: Partial<Counts>, requestedAt: number): Partial<Counts> {
  const isFollowMissing = pendingFollows().length > 0 || mayLack(['friends'], requestedAt)
  const isOutdated: Record<string, boolean> = {
    followers: mayLack(['followers'], requestedAt),
    following: isFollowMissing,
    friends: isFollowMissing,
    posts: mayLack(['posts'], requestedAt),
  }
  return Object.fromEntries(Object.entries(withoutBlocked(received)).filter(([name]) => !isOutdated[name]))
}

export function applyServerCounts(counts: Counts, requestedAt: number): void {
  const { counts: shown, set } = useCountsStore.getState()
  hideBlocked()
  set({ ...withoutBlocked(counts), ...shown, ...currentCounts(counts, requestedAt) })
}

/** The counts that a list's response contains. */
function countsIn(kind: PeopleListKind, { total, totals = {} }: PeopleList): Partial<Counts> {
  if (kind !== 'views' && kind !== 'views_today') return total === null ? {} : { [kind]: total }
  const [views, viewsToday] = [numberOf(totals.all), numberOf(totals.today)]
  return { ...(views !== null && { views }), ...(viewsToday !== null && { viewsToday }) }
}

/** Keeps the counts in step with the user's actions and with the lists of people behind them. */
export function watchCounts(): void {
  onNewDay(() => useCountsStore.getState().roll())
  onFollow((change) => useCountsStore.getState().bump(countFollow(change)))
  onBlocksChanged(hideBlocked)
  useFollowStore.subscribe(({ followers }, before) => subtractFollowers(followers, before.followers))
  usePeopleListsStore.subscribe(({ lists }, before) => {
    hideBlocked()
    for (const kind of Object.keys(lists) as PeopleListKind[])
      if (lists[kind].at && lists[kind].at !== before.lists[kind].at)
        useCountsStore.getState().mergeCounts(currentCounts(countsIn(kind, lists[kind]), performance.now()))
  })
}
