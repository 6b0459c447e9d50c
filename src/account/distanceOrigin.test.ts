import { expect, test } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { cityById } from '#/core/text/cities'
import { cityCoords } from '#/core/text/cityCoords'
import { EMPTY_PERSON } from '#/people/person'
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
  expect(distanceFromMe({ ...EMPTY_PERSON, at: [51, 35] })).toBeNull()
})

test('there is no distance between people of one city, whose exact places nobody knows', () => {
  useSessionStore.setState({ userId: '5' })
  useProfileStore.setState({ place: { mode: 'manual', cityId: 'tehran' } })
  const person = { ...EMPTY_PERSON, at: cityCoords('karaj')! }
  const { name } = cityById('tehran')!
  expect(distanceFromMe({ ...person, cityId: 'tehran' })).toBeNull()
  expect(distanceFromMe({ ...person, cityId: undefined, city: name })).toBeNull()
  expect(distanceFromMe({ ...person, cityId: 'karaj' })).toBeGreaterThan(20)
})
