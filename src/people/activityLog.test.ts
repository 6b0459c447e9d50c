import { expect, test } from 'vitest'
import { startStandIn } from '../../dev/server/standIn'
import { logActivity, useActivityLog } from './activityLog'
import { followPerson } from './followPerson'
import { useFollowStore } from './followStore'
import { useLikesStore } from './likesStore'

test('the activity log keeps the latest 300 entries, each with a unique id', () => {
  for (let at = 0; at <= 300; at++) logActivity({ kind: 'follow', subject: '', at })
  const { entries } = useActivityLog.getState()
  expect([entries.length, entries[0]!.at, entries.at(-1)!.at, new Set(entries.map(({ id }) => id)).size]).toEqual([300, 300, 1, 300])
})

test('a like or follow that is taken back leaves the log, even before the server has answered', async () => {
  const { standIn, signIn, stop } = await startStandIn()
  await signIn()
  useActivityLog.setState({ entries: [] })
  const { id, name } = standIn.world.addUser({ name: 'Sara' })
  logActivity({ kind: 'profile.like', subject: name, route: `/u/${id}` })
  useLikesStore.getState().unlike(id)
  const following = followPerson({ id, name, photos: [] })
  await useFollowStore.getState().unfollow(id)
  await following
  expect(useActivityLog.getState().entries).toEqual([])
  await stop()
})
