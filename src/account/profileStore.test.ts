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

test('photos fill the available slots, and there are at most eight interests', () => {
  useProfileStore.setState({ ...withSlots([]), interests: [] })
  const { setPhotoAt, movePhoto, toggleInterest } = useProfileStore.getState()
  for (const photo of ['b', 'a']) setPhotoAt(0, photo, false)
  expect(useProfileStore.getState().photos).toEqual(['a'])
  setPhotoAt(1, 'b', false)
  expect(useProfileStore.getState().photos).toEqual(['a'])
  for (const photo of ['b', 'b', 'c', 'd']) setPhotoAt(3, photo, true)
  movePhoto(2, 0)
  movePhoto(0, 7)
  expect(useProfileStore.getState().photos).toEqual(['c', 'a', 'b'])
  setPhotoAt(1, 'd', true)
  expect(useProfileStore.getState().photos).toEqual(['c', 'd', 'b'])
  for (const index of [1, 7]) setPhotoAt(index, null, true)
  expect(useProfileStore.getState().photos).toEqual(['c', 'b'])
  for (let k = 0; k < 9; k++) toggleInterest(`i${k}`)
  toggleInterest('i0')
  toggleInterest('i8')
  expect(useProfileStore.getState().interests).toEqual(['i1', 'i2', 'i3', 'i4', 'i5', 'i6', 'i7', 'i8'])
})
