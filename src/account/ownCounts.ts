import { onNewDay } from '#/core/net/newDay'
import { numberOf } from '#/lib/readFields'
import { onFollow, unheardFollows, useFollowStore } from '#/people/followStore'
import { type PeopleList, type PeopleListKind, usePeopleListsStore } from '#/people/peopleListsStore'
import { type Counts, useCountsStore } from './countsStore'

/** How a follow or unfollow changes the user's own counts. */
function byFollow({ id, follows }: { id: number; follows: boolean }): Partial<Counts> {
  const by = follows ? 1 : -1
  return { following: by, friends: useFollowStore.getState().followers.includes(id) ? by : 0 }
}

/** The server's counts, plus follows that it hasn't received yet. */
export function takeCounts(counts: Counts): void {
  const { set, bump } = useCountsStore.getState()
  set(counts)
  for (const news of unheardFollows()) bump(byFollow(news))
}

/** The counts that a list's response contains. */
function countsIn(kind: PeopleListKind, { total, totals = {} }: PeopleList): Partial<Counts> {
  if (kind !== 'views' && kind !== 'views_today') return total === null ? {} : { [kind]: total }
  const [views, viewsToday] = [numberOf(totals.all), numberOf(totals.today)]
  return { ...(views !== null && { views }), ...(viewsToday !== null && { viewsToday }) }
}

let watches = false
/** Keeps the counts in step with the user's actions and with the lists of people behind them. */
export function watchCounts(): void {
  if (watches) return
  watches = true
  onNewDay(() => useCountsStore.getState().roll())
  onFollow((news) => useCountsStore.getState().bump(byFollow(news)))
  usePeopleListsStore.subscribe(({ lists }, before) => {
    for (const kind of Object.keys(lists) as PeopleListKind[])
      if (lists[kind].at && lists[kind].at !== before.lists[kind].at) useCountsStore.getState().learn(countsIn(kind, lists[kind]))
  })
}
