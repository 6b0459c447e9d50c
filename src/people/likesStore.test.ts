import { afterAll, expect, test } from 'vitest'
import { startStandIn } from '../../dev/server/standIn'
import { useLikesStore } from './likesStore'

const { standIn, signIn, stop } = await startStandIn()
afterAll(stop)

test('a like of a person that the server refuses is taken back', async () => {
  await signIn()
  const somebody = standIn.world.addUser()
  standIn.trouble({ on: 'POST /users/:id/like', status: 409 })
  expect([useLikesStore.getState().like(somebody.id), useLikesStore.getState().like(somebody.id)]).toEqual([true, false])
  await expect.poll(() => useLikesStore.getState().ids).toEqual([])
  expect(standIn.calls.filter(({ path }) => path === `/users/${somebody.id}/like`)).toHaveLength(1)
})
