import { Archive, ArrowUp, CircleAlert, Clock, Copy, type LucideIcon, Play, Rocket, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTickUntil } from '#/core/clock/useNow'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { timerText } from '#/core/text/durations'
import { cn } from '#/ui/kit/cn'
import { type UploadStatus, useUploadOf } from './compose/uploadJobsStore'
import { isPromoLive, promoLeftMs, usePromotedPosts } from './promoteStore'
import { promoSpanShort } from './promoteTexts'

const MARK = 'tiny inline-flex min-h-5 items-center gap-1 rounded-[10px] px-1.5 text-start font-bold text-white *:shrink-0'

/** Marks along the upper edge of a picture. Those that don't fit beside the first one wrap to the next line. */
export const TopMarks = ({ children }: { children: ReactNode }) => (
  <span className="absolute inset-x-1.5 top-1.5 flex flex-wrap items-center justify-between gap-1">{children}</span>
)

/** On the picture of a video: its length, if it is known. */
export function ClipLength({ seconds, className }: { seconds?: number; className?: string }) {
  const locale = useLocale()
  return (
    <span className={cn('tiny inline-flex min-h-5 items-center rounded-full bg-black/55 px-1.5 font-bold text-white', className)}>
      {seconds ? <bdi dir="ltr">{timerText(seconds, locale)}</bdi> : <Play aria-hidden="true" size={10} fill="currentColor" />}
    </span>
  )
}

/** On the first picture of a post: how many it has. */
export function FrameCount({ frames }: { frames: number }) {
  const t = useT()
  const num = useNum()
  return (
    <span className={cn(MARK, 'bg-black/55')}>
      <Copy aria-label={t('edit.frames')} size={11} strokeWidth={2.4} />
      {num(frames)}
    </span>
  )
}

/** On the picture of a post that the server doesn't show to others yet. */
export function PendingBadge() {
  const t = useT()
  return (
    <span className={cn(MARK, 'bg-black/55')}>
      <Clock aria-hidden="true" size={11} strokeWidth={2.4} />
      {t('post.pending')}
    </span>
  )
}

const UPLOADS: Record<UploadStatus, { text: TextKey; icon: LucideIcon; look: string }> = {
  sending: { text: 'upload.coming', icon: ArrowUp, look: 'bg-black/55' },
  leaving: { text: 'upload.pill.leaving', icon: Trash2, look: 'bg-black/55' },
  failed: { text: 'upload.pill.failed', icon: CircleAlert, look: 'bg-count' },
  held: { text: 'upload.pill.held', icon: Clock, look: 'bg-black/55' },
  unsure: { text: 'upload.unsure', icon: CircleAlert, look: 'bg-count' },
  stuck: { text: 'upload.stuck', icon: CircleAlert, look: 'bg-count' },
}

/** The text of a post's upload mark, for screen readers; null if it has none. */
export function useUploadText(postId: number): string | null {
  const t = useT()
  const state = useUploadOf(postId)
  return state && t(UPLOADS[state].text)
}

/** On the picture of an own post that the server hasn't confirmed yet. */
export function UploadBadge({ state }: { state: UploadStatus }) {
  const t = useT()
  const { text, icon: Icon, look } = UPLOADS[state]
  return (
    <span className={cn(MARK, look)}>
      <Icon aria-hidden="true" size={11} strokeWidth={2.4} />
      {t(text)}
    </span>
  )
}

/** On the picture of a post that only its owner can still find. */
export function ArchivedBadge() {
  const t = useT()
  return (
    <span className={cn(MARK, 'bg-black/55')}>
      <Archive aria-hidden="true" size={11} strokeWidth={2.4} />
      {t('post.mine.archived')}
    </span>
  )
}

/** On the picture of a promoted post: how long the promotion still lasts. */
export function PromotedBadge({ postId }: { postId: number }) {
  const t = useT()
  const num = useNum()
  const promo = usePromotedPosts(({ promos }) => promos[postId])
  const now = useTickUntil(promo?.until ?? null, true)
  if (!isPromoLive(promo, now)) return null
  return (
    <span title={t('promote.badge')} className={cn(MARK, 'bg-count')}>
      <Rocket aria-hidden="true" size={11} strokeWidth={2.4} className="mirror" />
      {promoSpanShort(promoLeftMs(promo, now), num, t)}
    </span>
  )
}
