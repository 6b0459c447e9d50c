import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { soundPlayer, useSoundPlaying } from './soundPlayer'
import { type SoundClip, useSoundsStore } from './soundsStore'

async function renderSound(id: string): Promise<SoundClip> {
  await useSoundsStore.getState().ensure(id)
  const sound = useSoundsStore.getState().byId[id]
  if (!sound?.src) throw new Error('no such sound')
  return sound
}

/** Whether a sound is playing, and a function that starts or pauses it. Built-in loops are rendered at the first use. */
export function useSoundClip({ id, src }: SoundClip) {
  const playing = useSoundPlaying(id)
  const [making, setMaking] = useState(false)

  async function toggle(): Promise<void> {
    haptic('select')
    if (playing) return soundPlayer.pause()
    setMaking(!src)
    await soundPlayer.playWhenRendered(renderSound(id)).catch(() => haptic('error'))
    setMaking(false)
  }
  return { playing, making, toggle }
}
