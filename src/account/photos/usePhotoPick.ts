import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { resizePhoto } from '#/core/media/resizePhoto'
import { slotsFor, useProfileStore } from '#/people/profileStore'
import { useWalletStore } from '#/rewards/walletStore'
import { isScreeningImpossible } from '#/safety/screening/skipReason'
import { useT } from '#/ui/i18n/hooks'
import { pushAlert } from '#/ui/kit/alertStore'
import { lookAtPhoto } from '../profilePhotos'

/** Why a photo wasn't taken: it doesn't open, it has no place here, nobody could look at it, this phone never can. */
const TROUBLES = {
  failed: 'me.photo.failed',
  blocked: 'moderate.block.photo',
  unchecked: 'me.photo.unchecked',
  unable: 'me.photo.unable',
} as const
type PhotoTrouble = keyof typeof TROUBLES

/** A verdict that didn't come may come the second time. */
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

/** Where the next photo goes. With one place only it takes the main photo's, which leaves the server once the new one is there. */
const placeFor = (photos: readonly string[], gold: boolean): number => (!gold && photos.length > 0 ? 0 : photos.length)

/** Takes a file into the profile's photos: one at a time. */
export function usePhotoPick() {
  const gold = useWalletStore((wallet) => wallet.gold)
  const photos = useProfileStore((profile) => profile.photos)
  const place = placeFor(photos, gold)
  const replaces = place < photos.length
  /** The file as it was chosen, while it is made small and looked at. */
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
      // Whoever has gone on believes that it is there.
      if (isGone.current) pushAlert({ id: 'photo', tone: 'warning', title })
      return
    }
    const { photos: own, setPhotoAt } = useProfileStore.getState()
    // Photos leave no gaps: the next free place is always the one that was tapped.
    setPhotoAt(placeFor(own, gold), result.photo, gold)
    // The last place may have been taken meanwhile.
    if (useProfileStore.getState().photos.includes(result.photo)) haptic('success')
  }

  return { add, chosen, trouble, place, replaces, full: !replaces && photos.length >= slotsFor(gold) }
}
