import { expect, test } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { cityCoords } from '#/core/text/cityCoords'
import { DEMO_ORIGIN, distanceFromMe, distanceOrigin } from './distanceOrigin'
import { type Place, useProfileStore } from './profileStore'

test('distances are measured from the user’s own place, and unknown without one', () => {
  expect(distanceOrigin()).toEqual(DEMO_ORIGIN)
  useSessionStore.setState({ userId: '5' })
  const originFor = (place: Place) => {
    useProfileStore.setState({ place })
    return distanceOrigin()
  }
  expect(originFor({ mode: 'manual', cityId: 'tehran' })).toEqual(cityCoords('tehran'))
  expect(originFor({ mode: 'device', cityId: 'shiraz' })).toEqual(cityCoords('shiraz'))
  expect(originFor({ mode: 'manual', cityId: 'atlantis' })).toBeNull()
  expect(originFor({ mode: 'off', cityId: 'tehran' })).toBeNull()
  expect(distanceFromMe([51, 35])).toBeNull()
})
