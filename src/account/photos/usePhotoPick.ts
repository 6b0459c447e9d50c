import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { CROPPED_LEAST_SIDE, PHOTO_MAX_SIDE, resizePhoto } from '#/core/media/resizePhoto'
import { type PhotoSource, shellPhoto } from '#/core/media/shellPhoto'
import { perUserMemory } from '#/core/storage/persistedStore'
import { useWalletStore } from '#/rewards/walletStore'
import { screeningTrouble } from '#/safety/screening/skipReason'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { checkPhoto } from '../profilePhotos'
import { roomForPhoto, useProfileStore } from '../profileStore'

/**
 * Reasons why a photo wasn't added: the camera or the gallery was refused, the photo can't be opened or isn't allowed, the check failed,
 * this phone can't run the check, or couldn't download it.
 */
const ERRORS = {
  denied: 'chat.photo.denied',
  noGallery: 'chat.photo.denied.gallery',
  failed: 'me.photo.failed',
  blocked: 'moderate.block.photo',
  unchecked: 'me.photo.unchecked',
  unable: 'me.photo.unable',
  unloaded: 'moderate.unloaded.retry',
} as const
type PhotoError = keyof typeof ERRORS

/** Wide enough for a panorama, of which only a part is seen. */
const SHELL_PHOTO = { place: '/me', width: 2 * PHOTO_MAX_SIDE, quality: 90, isSelfie: true }

/** A check that returned no result is repeated once. */
async function checkTwice(photo: string) {
  const level = await checkPhoto(photo)
  return level === 'unknown' ? checkPhoto(photo) : level
}

async function preparePhoto(file: Blob): Promise<{ photo: string } | { trouble: PhotoError }> {
  try {
    const photo = await resizePhoto(file, { least: CROPPED_LEAST_SIDE })
    const level = await checkTwice(photo)
    if (level === 'unknown') return { trouble: screeningTrouble() }
    return level === 'explicit' ? { trouble: 'blocked' } : { photo }
  } catch {
    return { trouble: 'failed' }
  }
}

/** Adds a photo to the profile, or replaces the only one that the user may have. */
function placePhoto(photo: string): void {
  const { gold } = useWalletStore.getState()
  const profile = useProfileStore.getState()
  profile.setPhotoAt(roomForPhoto(profile, gold) === 'replaces' ? 0 : profile.photos.length, photo, gold)
}

/** For a photo that arrives while no editor is open. It is checked before it is sent. */
export const addRestoredPhoto = async (file: Blob): Promise<void> => placePhoto(await resizePhoto(file, { least: CROPPED_LEAST_SIDE }))

/** Another object for each user. */
const currentUser = perUserMemory(() => ({}))

/** Adds files to the profile's photos, one at a time. */
export function usePhotoPick() {
  const gold = useWalletStore((wallet) => wallet.gold)
  const room = useProfileStore((profile) => roomForPhoto(profile, gold))
  /** The chosen file, while it is resized and checked. */
  const [chosen, setChosen] = useState<string | null>(null)
  const [error, setError] = useState<string | null>(null)
  const t = useT()
  const isGone = useRef(false)
  useEffect(() => {
    isGone.current = false
    return () => {
      isGone.current = true
    }
  }, [])

  function showFailure(why: PhotoError): void {
    const title = t(ERRORS[why])
    haptic('warning')
    setError(title)
    // A user who left the screen assumes that the photo was added.
    if (isGone.current) pushAlert({ id: 'photo', tone: 'warning', title })
  }

  async function addPhoto(file: Blob): Promise<void> {
    setError(null)
    const shown = URL.createObjectURL(file)
    setChosen(shown)
    const user = currentUser()
    const result = await preparePhoto(file)
    setChosen(null)
    URL.revokeObjectURL(shown)
    // Another user has signed in.
    if (user !== currentUser()) return
    if ('trouble' in result) return showFailure(result.trouble)
    placePhoto(result.photo)
    // The last slot may have been filled meanwhile.
    if (useProfileStore.getState().photos.includes(result.photo)) haptic('success')
  }

  /** Opens the phone's camera or gallery. Returns false in a browser, where a file input is needed. */
  function openInShell(source: PhotoSource): boolean {
    const choice = shellPhoto(source, SHELL_PHOTO)
    void choice?.then((chosen) => {
      if (chosen.file) void addPhoto(chosen.file)
      else if (chosen.why !== 'cancelled') showFailure(chosen.why === 'denied' && source === 'gallery' ? 'noGallery' : chosen.why)
    })
    return choice !== null
  }

  return { addPhoto, openInShell, chosen, error, room }
}
