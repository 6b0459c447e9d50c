import { expect, test } from 'vitest'
import { screens } from '#/core/shell/routes'
import { TO_COME, toComeAt, toComeOf } from './toCome'

test('nothing is said to be still to come that has a screen', () => {
  const built = Object.keys(TO_COME).flatMap((place) =>
    screens.filter(({ path }) => path.startsWith(place) && path !== `${place}/*`).map(({ path }) => path),
  )
  expect(built).toEqual([])
})

test('an address of the games is told from others that begin like it', () => {
  expect(toComeAt('/wheel')).toBeNull()
  expect(toComeAt('/ludology')).toBeNull()
  if ('/ludo' in TO_COME) {
    expect(toComeAt('/ludo?match=5')).toMatchObject({ name: 'game.monch' })
    expect(toComeOf('monch2')).toMatchObject({ name: 'game.monch2' })
  }
})
