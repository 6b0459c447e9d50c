/*
 * Runs three account responses in turn through `applyOwnPhotos` and reads the photos back from the
 * one shared profile store.
 */
import { expect, test } from 'vitest'
import { useProfileStore } from '#/people/profileStore'
import { applyOwnPhotos } from './ownPhotos'

test('a response with `null` in place of the photos removes none, and one without the list removes all', () => {
  const PHOTO = 'https://cdn.test/a.jpg'
  const photosAfter = (user: { photos?: unknown }) => {
    applyOwnPhotos({ requestedAt: performance.now(), user })
    return useProfileStore.getState().photos
  }
  expect(photosAfter({ photos: [{ id: 1, url: PHOTO, main: true }] })).toEqual([PHOTO])
  // The photo that must survive here was stored by the call before, so the order matters.
  expect(photosAfter({ photos: null })).toEqual([PHOTO])
  expect(photosAfter({})).toEqual([])
})
