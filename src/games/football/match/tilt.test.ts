import { expect, test } from 'vitest'
import { tiltFollower, tiltOf } from './tilt'

test.each([
  ['upright', 80, 0, 'left', 'portrait'],
  ['on its left side', 0, -80, 'portrait', 'left'],
  ['on its right side', 0, 80, 'portrait', 'right'],
  ['halfway between two sides', 45, -45, 'left', 'left'],
  ['upside down', -80, 0, 'right', 'right'],
  ['lying on a table', 3, 5, 'left', null],
] as const)('the orientation of a phone %s', (_, beta, gamma, now, side) => expect(tiltOf(beta, gamma, now)).toBe(side))

test('a new orientation applies after a while, but never during a touch', () => {
  const phone = tiltFollower()
  const left = (at: number) => phone.turn(0, -80, at)
  expect([left(0), left(440), left(460)]).toEqual(['portrait', 'portrait', 'left'])
  phone.down()
  const upright = (at: number) => phone.turn(80, 0, at)
  expect([upright(1000), upright(2000)]).toEqual(['left', 'left'])
  phone.up(2100)
  expect([upright(2700), upright(2801)]).toEqual(['left', 'portrait'])
})
