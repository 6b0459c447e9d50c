import { MapPin, Volume2, VolumeX, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useList, usePick, useT } from '#/core/i18n/hooks'
import { usePlayerClosed } from '#/core/media/videoFrames'
import { langAndDir } from '#/core/text/langAndDir'
import { whileForeground } from '#/lib/whileForeground'
import type { Identity } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { SoundDisc } from '#/ui/kit/pictures/SoundDisc'
import { useOverlay } from '#/ui/kit/sheets/useOverlay'
import { usePlaying, useTrimLoop, useVideoSound } from '../framing'
import { isClipSoundOn } from '../page/clipSound'
import { soundPlayer } from '../sounds/soundPlayer'
import { useSoundsStore } from '../sounds/soundsStore'
import type { Composition } from './composition'
import { Framed } from './Framed'
import { type MediaItem, publishedPart } from './mediaItem'

interface ComposePreviewProps {
  media: MediaItem
  /** Width divided by height of its frame. */
  shape: number
  author: Identity
  post: Composition
  onClose: () => void
}

/** Shows the post as others will see it. */
export function ComposePreview({ media, shape, author, post, onClose }: ComposePreviewProps) {
  const { caption, place, tags, sound: soundId } = post
  const t = useT()
  const pick = usePick()
  const list = useList()
  const dialog = useRef<HTMLDivElement>(null)
  const video = useRef<HTMLVideoElement>(null)
  const [loud, setLoud] = useState(() => !!soundId || isClipSoundOn())
  const sound = usePreviewSound(soundId, loud)
  useOverlay(dialog, onClose)
  useTrimLoop(video, publishedPart(media))
  usePlayerClosed(video)
  const hasOwnSound = !!media.url && !media.silent && !soundId
  useVideoSound(video, hasOwnSound && loud, () => setLoud(false))
  usePlaying(video, true)

  return (
    <div
      ref={dialog}
      role="dialog"
      aria-modal="true"
      tabIndex={-1}
      aria-label={t('compose.preview')}
      data-theme="dark"
      className="fixed inset-0 z-30 overflow-hidden bg-black pt-[var(--kv-safe-top)] text-white outline-none"
    >
      <img src={media.cover} alt="" className="absolute inset-0 size-full scale-112 object-cover opacity-60 blur-[28px] saturate-130" />
      <Framed shape={shape} crop={media.crop} fit="contain">
        {media.url ? <video ref={video} src={media.url} poster={media.cover} loop muted playsInline /> : <img src={media.cover} alt="" />}
      </Framed>
      <header className="relative flex items-start gap-2 p-3">
        <RoundButton look="over" size="sm" label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </RoundButton>
        <span className="flex-1" />
        <span className="flex flex-col items-end gap-2">
          <span className="over-photo tiny rounded-full px-3 py-1.5 font-bold">{t('compose.preview')}</span>
          {(hasOwnSound || sound) && (
            <RoundButton
              look="over"
              size="sm"
              aria-pressed={loud}
              label={t(loud ? 'explore.viewer.mute' : 'explore.viewer.unmute')}
              onClick={() => setLoud(!loud)}
            >
              {loud ? <Volume2 size={19} /> : <VolumeX size={19} />}
            </RoundButton>
          )}
        </span>
      </header>
      <footer className="absolute inset-x-0 bottom-0 flex flex-col gap-2 bg-linear-to-t from-black/80 to-transparent px-4 pt-24 pb-[calc(24px+var(--kv-safe-bottom))]">
        <span className="flex items-center gap-2.5">
          <PersonAvatar person={author} size={36} />
          <strong {...langAndDir(author.name)} className="truncate">
            {author.name}
          </strong>
          {tags.length > 0 && (
            <span className="small truncate text-white/80">
              {t('explore.viewer.with', { who: list(tags.slice(0, 2).map(({ name }) => name)) })}
            </span>
          )}
        </span>
        {caption.trim() && (
          <p {...langAndDir(caption)} className="line-clamp-2">
            {caption}
          </p>
        )}
        {sound && (
          <span className="over-photo small flex items-center gap-2 self-start rounded-full py-1 ps-1 pe-3">
            <SoundDisc size="xs" cover={sound.cover} seed={sound.id} playing={loud} />
            {pick(sound.title)} · {sound.author ? sound.author.name : t('sounds.byApp')}
          </span>
        )}
        {place && (
          <span className="small flex items-center gap-1 text-white/80">
            <MapPin size={14} />
            {pick(place.name)}
          </span>
        )}
      </footer>
    </div>
  )
}

/** Plays the sound of a post while its preview is open. */
function usePreviewSound(id: string | undefined, loud: boolean) {
  const sound = useSoundsStore(({ byId }) => (id ? byId[id] : undefined))
  const { src, start = 0, end = 0 } = sound ?? {}
  useEffect(() => {
    // If the sound can't be loaded, the preview is silent, and the next one tries again.
    if (id)
      void useSoundsStore
        .getState()
        .ensure(id)
        .catch(() => {})
  }, [id])
  useEffect(() => {
    if (!id || !src || !loud) return
    return whileForeground(() => {
      soundPlayer.play({ id, src, start, end })
      return () => soundPlayer.stop()
    })
  }, [id, src, start, end, loud])
  return sound
}
