import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { resizePhoto } from '#/core/media/resizePhoto'
import { slotsFor, useProfileStore } from '#/people/profileStore'
import { useWalletStore } from '#/rewards/walletStore'
import { isScreeningImpossible } from '#/safety/screening/skipReason'
import { useT } from '#/ui/i18n/hooks'
import { pushAlert } from '#/ui/kit/alertStore'
import { lookAtPhoto } from '../profilePhotos'

/** Reasons why a photo wasn't added: it can't be opened, it isn't allowed, the check failed, or this phone can't run the check. */
const TROUBLES = {
  failed: 'me.photo.failed',
  blocked: 'moderate.block.photo',
  unchecked: 'me.photo.unchecked',
  unable: 'me.photo.unable',
} as const
type PhotoTrouble = keyof typeof TROUBLES

/** A check that returned no result is repeated once. */
async function look(photo: string) {
  const level = await lookAtPhoto(photo)
  return level === 'unknown' ? lookAtPhoto(photo) : level
}

async function prepare(file: File): Promise<{ photo: string } | { trouble: PhotoTrouble }> {
  try {
    const photo = await resizePhoto(file)
    const level = await look(photo)
    if (level === 'unknown') return { trouble: isScreeningImpossible() ? 'unable' : 'unchecked' }
    return level === 'explicit' ? { trouble: 'blocked' } : { photo }
  } catch {
    return { trouble: 'failed' }
  }
}

/** Index of the next photo. Without Gold it replaces the main photo, which is deleted from the server after the new one has arrived. */
const placeFor = (photos: readonly string[], gold: boolean): number => (!gold && photos.length > 0 ? 0 : photos.length)

/** Adds files to the profile's photos, one at a time. */
export function usePhotoPick() {
  const gold = useWalletStore((wallet) => wallet.gold)
  const photos = useProfileStore((profile) => profile.photos)
  const place = placeFor(photos, gold)
  const replaces = place < photos.length
  /** The chosen file, while it is resized and checked. */
  const [chosen, setChosen] = useState<string | null>(null)
  const [trouble, setTrouble] = useState<string | null>(null)
  const t = useT()
  const isGone = useRef(false)
  useEffect(() => {
    isGone.current = false
    return () => {
      isGone.current = true
    }
  }, [])

  async function add(file: File): Promise<void> {
    setTrouble(null)
    const shown = URL.createObjectURL(file)
    setChosen(shown)
    const result = await prepare(file)
    setChosen(null)
    URL.revokeObjectURL(shown)
    if ('trouble' in result) {
      const title = t(TROUBLES[result.trouble])
      haptic('warning')
      setTrouble(title)
      // A user who left the screen assumes that the photo was added.
      if (isGone.current) pushAlert({ id: 'photo', tone: 'warning', title })
      return
    }
    const { photos: own, setPhotoAt } = useProfileStore.getState()
    // Photos have no gaps, so the new one always goes to the first empty slot.
    setPhotoAt(placeFor(own, gold), result.photo, gold)
    // The last slot may have been filled meanwhile.
    if (useProfileStore.getState().photos.includes(result.photo)) haptic('success')
  }

  return { add, chosen, trouble, place, replaces, full: !replaces && photos.length >= slotsFor(gold) }
}
