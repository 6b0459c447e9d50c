import { afterAll, expect, test } from 'vitest'
import { startStandIn } from '../../dev/server/standIn'
import { useLikesStore } from './likesStore'
import { recordPass, usePassesStore } from './passesStore'

const { standIn, signIn, stop } = await startStandIn()
afterAll(stop)

test('a like that the server refuses is undone', async () => {
  await signIn()
  const somebody = standIn.world.addUser()
  standIn.trouble({ on: 'POST /users/:id/like', status: 409 })
  expect([useLikesStore.getState().like(somebody.id), useLikesStore.getState().like(somebody.id)]).toEqual([true, false])
  await expect.poll(() => useLikesStore.getState().ids).toEqual([])
  expect(standIn.calls.filter(({ path }) => path === `/users/${somebody.id}/like`)).toHaveLength(1)
})

test('a like removes the person from the passed ones, wherever it came from', async () => {
  await signIn()
  const { id } = standIn.world.addUser()
  recordPass({ id, name: { fa: '', en: '' }, age: 30, fallback: '', at: 1 })
  useLikesStore.getState().like(id)
  expect(usePassesStore.getState().people).toEqual([])
  recordPass({ id, name: { fa: '', en: '' }, age: 30, fallback: '', at: 2 })
  expect(useLikesStore.getState().like(id)).toBe(false)
  expect(usePassesStore.getState().people).toEqual([])
  await expect.poll(() => standIn.calls.map(({ method, path }) => `${method} ${path}`)).toContain(`DELETE /users/${id}/pass`)
})
