import { expect, test } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { cityCoords } from '#/core/text/cityCoords'
import { type Place, useProfileStore } from '#/people/profileStore'
import { DEMO_ORIGIN, distanceFromMe, distanceOrigin } from './distanceOrigin'

test('distances are measured from the user’s own place, and unknown without one', () => {
  expect(distanceOrigin()).toEqual(DEMO_ORIGIN)
  useSessionStore.setState({ userId: '5' })
  const from = (place: Place) => {
    useProfileStore.setState({ place })
    return distanceOrigin()
  }
  expect(from({ mode: 'manual', cityId: 'tehran' })).toEqual(cityCoords('tehran'))
  expect(from({ mode: 'device', cityId: 'shiraz' })).toEqual(cityCoords('shiraz'))
  expect(from({ mode: 'manual', cityId: 'atlantis' })).toBeNull()
  expect(from({ mode: 'off', cityId: 'tehran' })).toBeNull()
  expect(distanceFromMe([51, 35])).toBeNull()
})
