import { afterAll, expect, test } from 'vitest'
import { loadTexts } from '#/core/i18n/dictionaries'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { startStandIn } from '../../dev/server/standIn'
import { likesOf } from '../../dev/server/town/bonds'
import { logActivity } from './activityLog'
import { likeWrites, useLikesStore } from './likesStore'
import { recordPass, usePassesStore } from './passesStore'

const { standIn, signIn, stop } = await startStandIn()
afterAll(stop)

test('a like that the server refuses is undone, and the user is told', async () => {
  await signIn()
  await loadTexts()
  const somebody = standIn.world.addUser()
  logActivity({ kind: 'profile.like', subject: 'Sara', who: somebody.id })
  standIn.trouble({ on: 'POST /users/:id/like', status: 409 })
  expect([useLikesStore.getState().like(somebody.id), useLikesStore.getState().like(somebody.id)]).toEqual([true, false])
  await expect.poll(() => useLikesStore.getState().ids).toEqual([])
  expect(standIn.calls.filter(({ path }) => path === `/users/${somebody.id}/like`)).toHaveLength(1)
  expect(currentAlert()?.title).toContain('Sara')
})

test('a like that the server has lost with a backup is sent again from the person’s next card', async () => {
  const user = await signIn()
  const somebody = standIn.world.addUser()
  const liked = () => likesOf(standIn.world, user).has(somebody.id)
  useLikesStore.getState().like(somebody.id)
  await expect.poll(liked).toBe(true)
  await expect.poll(() => likeWrites.pending()).toEqual([])
  likesOf(standIn.world, user).clear()
  expect(useLikesStore.getState().like(somebody.id)).toBe(false)
  await expect.poll(liked).toBe(true)
})

test('a like removes the person from the passed ones, wherever it came from', async () => {
  await signIn()
  const { id } = standIn.world.addUser()
  recordPass({ id, name: '', age: 30, fallback: '', at: 1 })
  useLikesStore.getState().like(id)
  expect(usePassesStore.getState().people).toEqual([])
  recordPass({ id, name: '', age: 30, fallback: '', at: 2 })
  expect(useLikesStore.getState().like(id)).toBe(false)
  expect(usePassesStore.getState().people).toEqual([])
  await expect.poll(() => standIn.calls.map(({ method, path }) => `${method} ${path}`)).toContain(`DELETE /users/${id}/pass`)
})
