import { expect, test, vi } from 'vitest'
import { useWalletStore } from '#/rewards/walletStore'
import { openMatch } from '../../../../dev/server/matches/matches'
import { reviewsOf } from '../../../../dev/server/routes/gameReviews'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { deleteGameReview, fetchGameReviews, markReviewHelpful, saveGameReview } from './gameReviews'

vi.stubGlobal('WebSocket', { OPEN: 1 })
const server = standInForTests()

/** Signs in a user who has played this many games of chess. */
async function signInPlayer(plays = 1) {
  const me = await server.signIn()
  for (let left = plays; left > 0; left--) openMatch(server.standIn, 'chess', [me]).state = 'done'
  server.standIn.calls.length = 0
  return me
}

/** Replaces all reviews of chess. The latest comes first. */
function writeReviews(...texts: string[]): void {
  const { world } = server.standIn
  reviewsOf(world, 'chess').clear()
  for (const [k, body] of texts.entries()) {
    const { id: user } = world.addUser({ name: `Writer ${k}` })
    const review = { id: world.nextId(), user, stars: 4, body, at: Date.now() - (k + 1) * 60_000, plays: 3, reply: null }
    reviewsOf(world, 'chess').set(user, { ...review, helpful: new Set<number>() })
  }
}

test('only players can rate a game; a text earns coins once, and spaces don’t count as text', async () => {
  await signInPlayer(0)
  expect(await fetchGameReviews('chess')).toMatchObject({ canRate: false, mine: null, reward: { paid: false } })
  await expect(saveGameReview('chess', 5, 'Lovely')).rejects.toThrow()

  const me = await signInPlayer()
  const before = holdingsOf(me).coins
  expect(await saveGameReview('chess', 4, '   ')).toMatchObject({ mine: { stars: 4, body: null }, earned: 0, paid: false })
  const text = '  The clock is my only enemy.  '
  const paid = await saveGameReview('chess', 5, text)
  expect(paid).toMatchObject({ mine: { stars: 5, body: text.trim(), plays: 1 }, earned: 20, paid: true })
  expect(useWalletStore.getState().coins).toBe(before + 20)
  await deleteGameReview('chess')
  expect(await saveGameReview('chess', 5, text)).toMatchObject({ earned: 0, paid: true })
  expect(holdingsOf(me).coins).toBe(before + 20)
})

test('coins from a lost response arrive with the next attempt', async () => {
  const me = await signInPlayer()
  const before = holdingsOf(me).coins
  const saveReview = () => saveGameReview('chess', 5, 'The clock is my only enemy.')
  server.standIn.trouble({ on: 'PUT /games/:game/review', drop: 'after', times: 3 })
  await expect(saveReview()).rejects.toThrow()
  expect(await saveReview()).toMatchObject({ earned: 20 })
  expect(useWalletStore.getState().coins).toBe(before + 20)
  expect(holdingsOf(me).coins).toBe(before + 20)
})

test('pages follow each other without gaps or repetitions, and a review’s helpful mark can be switched off again', async () => {
  writeReviews('one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight')
  await signInPlayer()
  const first = await fetchGameReviews('chess')
  const second = await fetchGameReviews('chess', first.next)
  const texts = [...first.reviews, ...second.reviews].map(({ body }) => body)
  expect(texts).toEqual(['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight'])
  expect([first.next, second.next]).toEqual([expect.any(String), null])

  const { id, user } = first.reviews[0]!
  expect(user?.name).toBe('Writer 0')
  expect(await markReviewHelpful(id)).toEqual({ voted: true, helpful: 1 })
  expect(await markReviewHelpful(id)).toEqual({ voted: false, helpful: 0 })
})
