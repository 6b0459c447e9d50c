import { Volume2 } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { setTerraceStyle } from '#/core/sound/crowd'
import { preloadSoundGroups } from '#/core/sound/samples'
import { playSfx } from '#/core/sound/sfx'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useFootballStore } from '../footballStore'
import { normalizeCrowd } from '../kit'
import { CrowdBars } from '../stage/CrowdBars'

const PLAYS_MS = 3600

/** Plays a crowd's goal celebration at once, and again after each tap. */
export function CrowdPreview({ id }: { id: string }) {
  const t = useT()
  const [playing, setPlaying] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  const stopPreview = () => {
    clearTimeout(timer.current)
    setPlaying(false)
    setTerraceStyle(normalizeCrowd(useFootballStore.getState().kit.crowd))
  }
  const playPreview = () => {
    clearTimeout(timer.current)
    const terrace = normalizeCrowd(id)
    haptic('select')
    setPlaying(true)
    setTerraceStyle(terrace)
    playSfx('goal', { terrace })
    timer.current = setTimeout(stopPreview, PLAYS_MS)
  }

  useEffect(() => preloadSoundGroups(['football']), [])
  const startPreview = useEffectEvent(playPreview)
  const endPreview = useEffectEvent(stopPreview)
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts over for each crowd
  useEffect(() => {
    startPreview()
    return () => endPreview()
  }, [id])

  return (
    <PlainButton
      className="flex w-full flex-col items-center gap-4 rounded-card bg-fill px-6 py-7 text-center transition-transform active:scale-98"
      onClick={playPreview}
    >
      <CrowdBars id={id} size={84} playing={playing} />
      <span className="h3 inline-flex items-center gap-2 rounded-full bg-brand-soft px-4 py-1.5 text-brand">
        <Volume2 size={18} className="mirror" />
        {t('football.shop.hear')}
      </span>
      <span className="small text-balance text-ink-muted">{t('football.shop.crowd.note')}</span>
    </PlainButton>
  )
}
