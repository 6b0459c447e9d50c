import { Volume2, VolumeX } from 'lucide-react'
import { useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { cn } from '#/ui/kit/cn'
import { BlurImage } from '#/ui/kit/pictures/BlurImage'
import { blurhashDataUrl } from '#/ui/kit/pictures/blurhash'
import { useExploreSettings } from '../feed/exploreSettings'
import { cropStyle, isSingleVideoPost, POST_FRAME_RATIO, useTrimLoop } from '../framing'
import { isUploading } from '../ownPosts'
import type { Post } from '../post'
import { usePostActions } from '../postActions'
import { FramesCarousel } from './FramesCarousel'
import { type Burst, LikeBurst } from './LikeBurst'
import { PlayBadge } from './PlayBadge'
import { PostVideo } from './PostVideo'
import { ReelColumn } from './ReelColumn'
import type { ReelActions } from './reelActions'
import { useTaps } from './useTaps'
import { useWatchReport } from './useWatchReport'

interface ReelPageProps extends ReelActions {
  post: Post
  /** The page is on screen. */
  live: boolean
  /** Shows only the picture, because the comments are below it. */
  bare: boolean
  sound: boolean
  onSound: (on: boolean) => void
  /** See `PostVideo`. */
  onMuted: () => void
}

/** A post on the whole screen. A tap pauses it, a double tap likes it. */
export function ReelPage({ post, live, bare, sound, onSound, onMuted, ...actions }: ReelPageProps) {
  const t = useT()
  const autoplay = useExploreSettings((settings) => settings.autoplay)
  const video = useRef<HTMLVideoElement>(null)
  const burst = useRef<Burst>(null)
  const [frame, setFrame] = useState(0)
  const [playing, setPlaying] = useState(autoplay)
  const [begun, setBegun] = useState({ live, autoplay, frame })
  if (begun.live !== live || begun.autoplay !== autoplay || begun.frame !== frame) {
    setBegun({ live, autoplay, frame })
    setPlaying(autoplay)
  }

  const frames = post.media && post.media.length > 1 ? post.media : null
  // The videos of the neighbouring pages load their first picture, so that they play as soon as the user swipes to them.
  const hasVideo = !!post.video && (live || autoplay)
  /** The visible frame, or the post itself if it has only one. */
  const shown = frames?.[frame] ?? post
  const hasSound = !!post.video || !!frames?.some((frame) => frame.video)
  const single = isSingleVideoPost(post)
  useTrimLoop(video, frames ? null : post.trim, hasVideo ? post.video : undefined)
  useWatchReport(post, live, video)

  const taps = useTaps({
    onTap: () => shown.video && setPlaying(!playing),
    onDoubleTap: (x, y) => {
      if (isUploading(post.id)) return
      usePostActions.getState().like(post.id, post.liked)
      if (burst.current?.fire(x, y)) return haptic('light')
      haptic('medium')
      setTimeout(() => haptic('light'), 90)
    },
  })

  const blur = post.blur ?? frames?.[0]?.blur
  const colors = blur ? blurhashDataUrl(blur) : null
  const media = frames ? (
    <FramesCarousel
      frames={frames}
      fallback={post.author.fallback}
      art={post.art}
      live={live}
      sound={sound}
      playing={playing}
      video={video}
      onFrame={setFrame}
      onMuted={onMuted}
      onLateReturn={() => setPlaying(false)}
      {...(!bare && taps)}
    />
  ) : hasVideo ? (
    <PostVideo
      src={post.video!}
      poster={post.src}
      blur={post.blur}
      live={live}
      playing={playing}
      muted={!sound || !!post.silent}
      video={video}
      cropStyle={cropStyle(post.crop)}
      onMuted={onMuted}
      onLateReturn={() => setPlaying(false)}
    />
  ) : (
    <BlurImage
      src={post.src}
      srcSet={post.srcset}
      sizes="100vw"
      blur={post.blur}
      fallback={post.author.fallback}
      art={post.art}
      eager
      fit={single ? 'contain' : 'cover'}
    />
  )

  return (
    <>
      {!single && (colors || post.src) && (
        <img
          src={colors ?? post.src}
          alt=""
          draggable={false}
          className={cn('absolute inset-0 size-full scale-115 object-cover opacity-85', !colors && 'blur-[28px]')}
        />
      )}
      <div className="absolute inset-0 grid place-items-center">
        {single ? (
          media
        ) : (
          <div
            // The same part of a tall photo as on its tile. The still of a clip must show the same part as the clip.
            className={cn('reel-picture relative max-h-full w-full overflow-hidden', !frames && !post.video && '[&_img]:object-[50%_20%]')}
            style={{ aspectRatio: POST_FRAME_RATIO, maxWidth: `calc(${POST_FRAME_RATIO} * 100dvh)` }}
          >
            {media}
          </div>
        )}
      </div>
      {!bare && !frames && <div {...taps} className="absolute inset-0 touch-pan-y" />}
      <LikeBurst ref={burst} blur={blur} />
      {!bare && (
        <>
          {shown.video && (live || !playing) && (
            <PlainButton
              {...taps}
              aria-label={t(playing ? 'explore.viewer.pause' : 'explore.viewer.play')}
              // Between several pictures, a swipe may begin here. Keys and TalkBack reach the button all the same.
              className={cn('absolute inset-0 z-2 m-auto size-16 touch-pan-y', (frames || playing) && 'pointer-events-none')}
              onClick={({ detail }) => detail === 0 && setPlaying(!playing)}
            >
              {!playing && <PlayBadge />}
            </PlainButton>
          )}
          {hasSound && (
            <RoundButton
              look="over"
              label={t(sound ? 'explore.viewer.mute' : 'explore.viewer.unmute')}
              aria-pressed={sound}
              className="absolute! end-3.5 top-[calc(var(--kv-safe-top)+12px)] z-4 size-11"
              onClick={() => onSound(!sound)}
            >
              {sound ? <Volume2 size={21} /> : <VolumeX size={21} />}
            </RoundButton>
          )}
          <ReelColumn post={post} live={live} frame={frame} video={shown.video ? video : null} {...actions} />
        </>
      )}
    </>
  )
}
