import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { soundPlayer, useSoundPlaying } from './soundPlayer'
import { type SoundClip, useSoundsStore } from './soundsStore'

/** Whether a sound plays, and the tap that changes it. One of the app's own is made when it is first wanted. */
export function useSoundClip({ id, src }: SoundClip) {
  const playing = useSoundPlaying(id)
  const [making, setMaking] = useState(false)

  async function toggle(): Promise<void> {
    haptic('select')
    if (playing) return soundPlayer.pause()
    setMaking(!src)
    const made = await useSoundsStore
      .getState()
      .ensure(id)
      .then(() => useSoundsStore.getState().byId[id])
      .catch(() => null)
    setMaking(false)
    if (made?.src) soundPlayer.play(made)
    else haptic('error')
  }
  return { playing, making, toggle }
}
