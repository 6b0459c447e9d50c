/*
 * Lets the user turn sound on or off, set its loudness and choose which kinds of sound play. All
 * values live in the settings store, and each change is stored first and then answered with a
 * sample, so the user hears the effect at once. `CHANNELS` supplies both the rows and the samples.
 */
import { Gamepad2, type LucideIcon, MessageCircle, MousePointerClick, Volume1, Volume2, VolumeX } from 'lucide-react'
import { useSettingsStore } from '#/account/settingsStore'
import { usePercent, useT } from '#/core/i18n/hooks'
import type { SoundCategory } from '#/core/sound/engine'
import { playSfx, type SfxName } from '#/core/sound/sfx'
import { Slider } from '#/ui/kit/fields/Slider'
import { linearScale } from '#/ui/kit/fields/sliderScale'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Screen } from '#/ui/kit/screens/Screen'
import type { Tone } from '#/ui/kit/tones'

const ICON_SIZE = 19
/** In percent. The minimum isn't 0, because a separate switch turns the sound off. */
const LOUDNESS = linearScale(10, 100, 5)

/** Each with a sound that plays as an example. */
const CHANNELS: [id: SoundCategory, Icon: LucideIcon, tone: Tone, sample: SfxName][] = [
  ['ui', MousePointerClick, 'brand', 'tap'],
  ['social', MessageCircle, 'love', 'match'],
  ['game', Gamepad2, 'gold', 'correct'],
]

/**
 * With the main switch off, loudness and channels disappear, but their stored values aren't
 * touched and are back when sound is turned on. The note at the foot moves to the first group
 * meanwhile.
 */
export function SoundScreen() {
  const t = useT()
  const percent = usePercent()
  const { sound, soundVolume, soundChannels, setSound, setSoundVolume, setSoundChannel } = useSettingsStore()
  return (
    <Screen title={t('sound.title')}>
      <ListGroup hint={sound ? undefined : t('sound.foot')}>
        <ListRow
          id="sound"
          icon={sound ? <Volume2 size={ICON_SIZE} /> : <VolumeX size={ICON_SIZE} />}
          tone={sound ? 'brand' : 'warning'}
          title={t('sound.master')}
          wrap
          hint={t(sound ? 'sound.master.on' : 'sound.master.off')}
          checked={sound}
          onChange={(on) => {
            // The order matters: the sample comes after sound has been turned on, or there would
            // be nothing to hear. Turning it off stays silent.
            setSound(on)
            if (on) playSfx('tap')
          }}
        />
      </ListGroup>
      {sound && (
        <>
          <ListGroup title={t('sound.level')}>
            <div dir="ltr" className="flex items-center gap-3 p-4 text-ink-muted">
              <Volume1 aria-hidden="true" size={20} />
              <div className="flex-1">
                <Slider
                  label={t('sound.level')}
                  scale={LOUDNESS}
                  value={Math.round(soundVolume * 100)}
                  format={percent}
                  onChange={(value) => {
                    // The slider works in percent and the store in fractions, so 45 is stored as
                    // 0.45. On the way back the value is rounded, because 0.55 * 100 isn't exactly
                    // 55 in floating point. The sample belongs to the first channel that is on:
                    // with `ui` off and `social` on, it is `match`. If all are off, it falls back
                    // to `tap`.
                    setSoundVolume(value / 100)
                    // Sounds that are off can't show how loud it is.
                    playSfx(CHANNELS.find(([id]) => soundChannels[id])?.[3] ?? 'tap')
                  }}
                />
              </div>
              <Volume2 aria-hidden="true" size={20} />
            </div>
          </ListGroup>
          <ListGroup title={t('sound.channels')} hint={t('sound.channels.foot')}>
            {CHANNELS.map(([id, Icon, tone, sample]) => (
              <ListRow
                key={id}
                id={`sound-${id}`}
                icon={<Icon size={ICON_SIZE} />}
                tone={tone}
                title={t(`sound.${id}`)}
                hint={t(`sound.${id}.hint`)}
                wrap
                checked={soundChannels[id]}
                onChange={(on) => {
                  // Stored before the sample plays, since the sample belongs to the channel that
                  // is just being turned on.
                  setSoundChannel(id, on)
                  if (on) playSfx(sample)
                }}
              />
            ))}
          </ListGroup>
          <p className="tiny px-1 text-ink-muted">{t('sound.foot')}</p>
        </>
      )}
    </Screen>
  )
}
