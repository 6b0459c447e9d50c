/*
 * Shows one picture or clip in a frame of the post's shape and collects the changes to its crop,
 * trim, cover and sound. Trim, sound and playback are React state, while the crop lives in a ref
 * and is written straight to the element's style as the user moves it. The playback hooks share
 * the `video` ref and follow that state. On Done, `applyEdits` gathers everything into one
 * `Edited` for `onDone`; closing hands over nothing.
 */
import { Check, Pause, Play, Volume2, VolumeX, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { holdGestureExclusion } from '#/core/device/gestureExclusion'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { grabVideoFrame, usePlayerClosed } from '#/core/media/videoFrames'
import { useLoad } from '#/core/net/reading/useLoad'
import { Button } from '#/ui/kit/buttons/Button'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { useOverlay } from '#/ui/kit/sheets/useOverlay'
import { cropStyle, usePlaying, useTrimLoop, useVideoSound } from '../framing'
import { isClipSoundOn } from '../page/clipSound'
import type { FrameTrim } from '../post'
import { NO_CROP } from './cut'
import { Framed } from './Framed'
import type { MediaItem } from './mediaItem'
import { moveTrim, TrimBar, type TrimSide } from './TrimBar'
import { canTranscodeVideo } from './transcodeVideo'
import { useCropGesture } from './useCropGesture'

/**
 * What the editor may change in an item. Not each field is reported each time: a picture comes
 * back without `trim`, `at` and `silent`, and a clip that can't be cut brings only `cover` and
 * `silent`.
 */
export type Edited = Pick<MediaItem, 'crop' | 'trim' | 'cover' | 'at' | 'silent'>

interface MediaEditorProps {
  media: MediaItem
  /** Width divided by height of the frame. */
  shape: number
  onDone: (edited: Edited) => void
  /**
   * Leaves without a call to `onDone`, so the changes made here are dropped.
   */
  onClose: () => void
}

/** Cutting off less than this, in seconds, isn't worth it. */
const NOTHING_S = 0.05

/** Lets the user choose the visible part of a picture or video, trim a video, and publish it without its sound. */
export function MediaEditor({ media, shape, onDone, onClose }: MediaEditorProps) {
  const t = useT()
  // A picture needs neither `url` nor `duration`. Its trim then runs from 0 to 0, which nothing
  // reads.
  const { kind, url = '', duration = 0 } = media
  const isVideo = kind === 'video'
  // Also tells `applyEdits` whether the editor is still there, since React sets the ref to null on
  // unmount.
  const dialog = useRef<HTMLDivElement>(null)
  const video = useRef<HTMLVideoElement>(null)
  // The element that the crop moves. For a clip it is the same one as in `video`; for a picture
  // `video` stays null.
  const picture = useRef<HTMLImageElement | HTMLVideoElement>(null)
  // In seconds: an untrimmed clip of 12 seconds starts as 0 to 12. Like `playing` and `sound`,
  // this reads `media` only at mount, so another item needs a newly mounted editor.
  const [trim, setTrim] = useState<FrameTrim>(media.trim ?? { start: 0, end: duration })
  // Turning the sound off here removes it from the post. So where clips are muted, this one waits for a tap.
  const [playing, setPlaying] = useState(() => !!media.silent || isClipSoundOn())
  const [sound, setSound] = useState(!media.silent)
  const [busy, setBusy] = useState(false)
  // Goes by failure alone: crop and trim are offered unless the check for transcoding has failed.
  const canCut = useCanCut(isVideo)
  // Builds on the latest state and not on the rendered one, so quick moves in a row don't
  // overwrite each other.
  const moveEnd = (side: TrimSide, to: number) => setTrim((before) => moveTrim(before, side, to, duration))
  const togglePlayback = () => {
    haptic('light')
    setPlaying(!playing)
  }
  // The ratio is asked for through a function because the size of the picture is unknown until it
  // has loaded. A frame of 1080 by 1920 gives 0.5625; before loading, 0 / 0 is NaN and `ratioOf`
  // falls back to 1.
  const { crop, handlers } = useCropGesture(
    media.crop ?? NO_CROP,
    () => ratioOf(picture.current!),
    (next) => {
      // Writing the style directly spares a render for each movement. Empty strings remove what an
      // earlier crop has set. Later renders leave this alone, because React sees the same style
      // from `media.crop` as before.
      const { transform = '', objectPosition = '' } = cropStyle(next) ?? {}
      Object.assign(picture.current!.style, { transform, objectPosition })
    },
    isVideo ? togglePlayback : undefined,
  )

  useOverlay(dialog, onClose)
  // What `holdGestureExclusion` returns becomes the cleanup of the effect, so the hold ends when
  // the editor unmounts.
  useEffect(() => holdGestureExclusion(true), [])
  useTrimLoop(video, isVideo ? trim : null)
  usePlayerClosed(video)
  // The `muted` in the markup is only how the element starts; this hook switches the sound. Its
  // callback stops playback through the state, so the play button shows what really happens.
  useVideoSound(video, isVideo && playing && sound, () => setPlaying(false))
  usePlaying(video, playing)

  // Reports the result by one of three ways: a clip that can't be cut gives only its sound choice
  // and old cover, a picture is done at once, and any other clip first waits for a new cover.
  async function applyEdits(): Promise<void> {
    const silent = isVideo && !sound
    if (!canCut) return onDone({ cover: media.cover, silent })
    // A crop for which `cropStyle` yields nothing is reported as no crop at all.
    const framed = { crop: cropStyle(crop.current) && crop.current }
    if (!isVideo) {
      haptic('success')
      return onDone({ ...framed, cover: media.cover })
    }
    // In a clip of 10 seconds, 0.03 to 9.97 counts as whole and the trim is dropped, while 0.2 to
    // 10 is kept.
    const isWhole = trim.start < NOTHING_S && trim.end > duration - NOTHING_S
    const kept = isWhole ? undefined : trim
    setBusy(true)
    // Taken at the start of the trim, so the cover matches the first frame that is played. A
    // failed grab becomes null and doesn't stop the user from finishing.
    const cover = await grabVideoFrame(url, trim.start).catch(() => null)
    // The user has closed the editor meanwhile.
    if (!dialog.current) return
    if (cover) haptic('success')
    // `cover` and `at` change as a pair: a new frame comes with its own time, and without one both
    // old values stay.
    onDone({ ...framed, trim: kept, silent, ...(cover ? { cover, at: trim.start } : { cover: media.cover, at: media.at }) })
  }

  // The first match wins, so a silent clip on a phone that can't cut says that it is silent, not
  // that it can't be cut.
  const hint = !isVideo ? 'editor.hint.photo' : !sound ? 'editor.silent' : canCut ? 'editor.hint' : 'editor.cantCut'
  // `Framed` gets `NO_CROP` because the crop belongs to the element inside it, where the gesture
  // can change it. The pointer handlers sit on the span around that element, which ignores the
  // pointer itself. Where cuts aren't possible, spreading `false` adds no handlers.
  return (
    <div
      ref={dialog}
      role="dialog"
      aria-modal="true"
      tabIndex={-1}
      aria-label={t(isVideo ? 'editor.title' : 'editor.title.photo')}
      data-theme="dark"
      className="fixed inset-0 z-30 flex flex-col bg-black pt-[var(--kv-safe-top)] text-ink outline-none"
    >
      <header className="flex items-center gap-2 p-3">
        <RoundButton look="over" size="sm" label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </RoundButton>
        <span className="flex-1" />
        {isVideo && (
          <>
            <RoundButton look="over" size="sm" label={t(playing ? 'editor.pause' : 'editor.play')} onClick={() => setPlaying(!playing)}>
              {playing ? <Pause size={18} fill="currentColor" /> : <Play size={18} fill="currentColor" />}
            </RoundButton>
            <RoundButton look="over" size="sm" aria-pressed={sound} label={t('editor.sound')} onClick={() => setSound(!sound)}>
              {sound ? <Volume2 size={19} /> : <VolumeX size={19} />}
            </RoundButton>
          </>
        )}
      </header>
      <div className="relative mx-auto min-h-0 w-full max-w-82.5 flex-1">
        <Framed
          shape={shape}
          fit="contain"
          className="relative touch-none select-none rounded-card inset-ring inset-ring-white/15"
          crop={NO_CROP}
        >
          <span className="relative" {...(canCut && handlers)}>
            {isVideo ? (
              <video
                ref={(element) => {
                  video.current = element
                  picture.current = element
                }}
                src={url}
                poster={media.cover}
                loop
                playsInline
                muted
                className="pointer-events-none size-full object-cover"
                style={cropStyle(media.crop)}
              />
            ) : (
              <img
                ref={(element) => {
                  picture.current = element
                }}
                src={media.cover}
                alt=""
                draggable={false}
                className="pointer-events-none size-full object-cover"
                style={cropStyle(media.crop)}
              />
            )}
            <Thirds />
          </span>
        </Framed>
      </div>
      <footer className="mx-auto flex w-full max-w-110 flex-col items-center gap-3 px-5 pt-4 pb-[calc(16px+var(--kv-safe-bottom))]">
        {isVideo && canCut && <TrimBar url={url} duration={duration} trim={trim} onMove={moveEnd} video={video} />}
        <p className="small text-center text-ink-muted">{t(hint)}</p>
        <Button variant="primary" size="lg" block loading={busy} icon={<Check size={20} />} onClick={applyEdits}>
          {t('editor.done')}
        </Button>
      </footer>
    </div>
  )
}

/** Width divided by height. */
const ratioOf = (shown: HTMLImageElement | HTMLVideoElement): number =>
  ('videoWidth' in shown ? shown.videoWidth / shown.videoHeight : shown.naturalWidth / shown.naturalHeight) || 1

/** Videos must be cut before they leave the phone, so a phone that can't do that offers no cuts. */
const useCanCut = (isVideo: boolean): boolean => !useLoad(isVideo && canTranscodeVideo, []).failed

const LINE = 'absolute bg-white/35'
/**
 * Guides for placing the crop. They are siblings of the picture, so they stay still while it moves
 * beneath them.
 */
const Thirds = () => (
  <span aria-hidden="true" className="pointer-events-none absolute inset-0">
    <span className={`${LINE} inset-y-0 left-1/3 w-px`} />
    <span className={`${LINE} inset-y-0 left-2/3 w-px`} />
    <span className={`${LINE} inset-x-0 top-1/3 h-px`} />
    <span className={`${LINE} inset-x-0 top-2/3 h-px`} />
  </span>
)
