import { MapPin, Volume2, VolumeX, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { useList, usePick, useT } from '#/core/i18n/hooks'
import { usePlayerClosed } from '#/core/media/videoFrames'
import { langAndDir } from '#/core/text/langAndDir'
import type { Identity } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { useOverlay } from '#/ui/kit/sheets/useOverlay'
import { usePlaying, useTrimLoop, useVideoSound } from '../framing'
import { isClipSoundOn } from '../page/clipSound'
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

/** Shows the post as others will see and hear it. The server can't keep sounds from the library yet, so they aren't played. */
export function ComposePreview({ media, shape, author, post, onClose }: ComposePreviewProps) {
  const { caption, place, tags } = post
  const t = useT()
  const pick = usePick()
  const list = useList()
  const dialog = useRef<HTMLDivElement>(null)
  const video = useRef<HTMLVideoElement>(null)
  const [loud, setLoud] = useState(isClipSoundOn)
  useOverlay(dialog, onClose)
  useTrimLoop(video, publishedPart(media))
  usePlayerClosed(video)
  const hasSound = !!media.url && !media.silent
  useVideoSound(video, hasSound && loud, () => setLoud(false))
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
          {hasSound && (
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
