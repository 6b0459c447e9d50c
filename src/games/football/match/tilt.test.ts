import { expect, test } from 'vitest'
import { tiltFollower, tiltOf } from './tilt'

test.each([
  ['a phone upright', 80, 0, 0, 'left', 'portrait'],
  ['a phone on its left side', 0, -80, 0, 'portrait', 'left'],
  ['a phone on its right side', 0, 80, 0, 'portrait', 'right'],
  ['a phone halfway between two sides', 45, -45, 0, 'left', 'left'],
  ['a phone upside down', -80, 0, 0, 'right', 'right'],
  ['a phone lying on a table', 3, 5, 0, 'left', null],
  ['a phone on its left side, whose picture has followed', 0, -80, 90, 'left', 'portrait'],
  ['a phone on its right side, whose picture has followed', 0, 80, 270, 'right', 'portrait'],
  ['a wide tablet held upright', 0, -80, 90, 'left', 'portrait'],
  ['a wide tablet held upright the other way round', 0, 80, 270, 'right', 'portrait'],
  ['a wide tablet on its long side, whose picture has not followed', 80, 0, 90, 'portrait', 'right'],
] as const)('the orientation of %s', (_, beta, gamma, screenAngle, now, side) => expect(tiltOf(beta, gamma, screenAngle, now)).toBe(side))

test('a new orientation applies after a while, but never during a touch', () => {
  const phone = tiltFollower(0)
  const left = (at: number) => phone.turnPhone(0, -80, at)
  expect([left(0), left(440), left(460)]).toEqual(['portrait', 'portrait', 'left'])
  phone.pressFinger()
  const upright = (at: number) => phone.turnPhone(80, 0, at)
  expect([upright(1000), upright(2000)]).toEqual(['left', 'left'])
  phone.liftFinger(2100)
  expect([upright(2700), upright(2801)]).toEqual(['left', 'portrait'])
})
