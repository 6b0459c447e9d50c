import { expect, test } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { slotsOf } from './photoSlots'
import { useProfileStore, withSlots } from './profileStore'

test('the phone remembers an account by its current name and picture, and a guest doesn’t change them', () => {
  const known = () => useSessionStore.getState().known
  useSessionStore.getState().signIn('7', null, { name: '', photo: null, masked: 's•••@example.com', identity: null }, 'sara', true)
  useProfileStore.getState().setName('Nobody yet')
  expect(known()?.name).toBe('')
  useProfileStore.setState({ forUser: '7' })
  useProfileStore.getState().setName('Sara ')
  useProfileStore.setState(withSlots(slotsOf(['data:image/png,1', 'https://cdn.example/1.jpg'])))
  const sara = { name: 'Sara', photo: 'https://cdn.example/1.jpg', masked: 's•••@example.com' }
  expect(known()).toMatchObject(sara)
  useProfileStore.setState(withSlots(slotsOf(['data:image/png,1'])))
  expect(known()).toMatchObject(sara)
  useProfileStore.setState(withSlots(slotsOf([])))
  expect(known()?.photo).toBeNull()
  useProfileStore.setState(withSlots(slotsOf([sara.photo])))
  useSessionStore.setState({ guestAt: 1 })
  useProfileStore.getState().setName('A guest')
  expect(known()).toMatchObject(sara)
})
