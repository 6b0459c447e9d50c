import { expect, test, vi } from 'vitest'
import { sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { useLikesStore } from '#/people/likesStore'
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
  missionsOf(server.standIn.world, me).today = ['swipe.10']
  await Promise.all([syncMissions(), syncBadges()])
  watchActions()
  const likeNewUser = () => useLikesStore.getState().like(server.standIn.world.addUser().id)
  const countReads = () => server.standIn.calls.filter(({ path }) => path === '/me/missions' || path === '/me/badges').length
  const before = countReads()
  for (let k = 0; k < 10; k++) {
    likeNewUser()
    await sendQueuedWrites()
  }
  await vi.waitFor(() => expect(useMissionsStore.getState().claim).toEqual(['swipe.10']))
  await vi.waitFor(() => expect(useBadgeStore.getState().fresh).toContain('heart-10'))
  expect(countReads()).toBe(before + 2)
})
