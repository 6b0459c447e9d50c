import { expect, test, vi } from 'vitest'
import { sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { useLikesStore } from '#/people/likesStore'
import { flushPostViews, queuePostView } from '#/posts/postViewBeacon'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { syncBadges } from '#/rewards/badges/badgeSync'
import { syncMissions } from '#/rewards/missions/missionsApi'
import { useMissionsStore } from '#/rewards/missions/missionsStore'
import { missionsOf } from '../../../dev/server/routes/missions'
import { standInForTests } from '../../../dev/server/standInForTests'
import { watchActions } from './watchActions'

const server = standInForTests()

test('the tenth card completes its mission and earns its badge at once, without earlier reloads', async () => {
  const me = await server.signIn()
  // Leaves one mission for today, so that `claim` can be compared with an exact list.
  missionsOf(server.standIn.world, me).today = ['swipe.10']
  await Promise.all([syncMissions(), syncBadges()])
  watchActions()
  const likeNewUser = () => useLikesStore.getState().like(server.standIn.world.addUser().id)
  const countReads = () => server.standIn.calls.filter(({ path }) => path === '/me/missions' || path === '/me/badges').length
  const before = countReads()
  for (let k = 0; k < 10; k++) {
    likeNewUser()
    // Sends each like before the next is made, so that ten separate requests succeed.
    await sendQueuedWrites()
  }
  await vi.waitFor(() => expect(useMissionsStore.getState().claim).toEqual(['swipe.10']))
  await vi.waitFor(() => expect(useBadgeStore.getState().fresh).toContain('heart-10'))
  // One read of the missions and one of the badges, both after the tenth like. The nine likes
  // before it must not cause any.
  expect(countReads()).toBe(before + 2)
})

test('the mission to open five posts is completed at once, also if they are reported in two requests', async () => {
  const me = await server.signIn()
  missionsOf(server.standIn.world, me).today = ['explore.browse']
  await syncMissions()
  watchActions()
  const viewPosts = (...ids: number[]) => {
    for (const id of ids) queuePostView(id)
    flushPostViews()
  }
  viewPosts(1, 2, 3)
  // Waiting for the count of 3 makes sure that the first report has been handled before the second
  // is sent. The other two posts then bring it to five.
  await vi.waitFor(() => expect(useMissionsStore.getState().progress['explore.browse']).toBe(3))
  viewPosts(4, 5)
  await vi.waitFor(() => expect(useMissionsStore.getState().claim).toEqual(['explore.browse']))
})
