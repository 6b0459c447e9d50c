import { Play } from 'lucide-react'
import { useDir, useNum, useT } from '#/core/i18n/hooks'
import { pause, SECOND } from '#/lib/time'
import { capLeft, countVideo, FREE_FIRST_MESSAGES } from '#/messages/store/firstMessages'
import { refreshThreads } from '#/messages/store/list/sync'
import { useMessages } from '#/messages/store/messagesStore'
import { flushAdEvents, recordAdEvent } from '#/rewards/ads/adEvents'
import { playableUnits, slotKeyOf } from '#/rewards/ads/adUnits'
import { useOfferedAd } from '#/rewards/ads/useRewardedAd'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { showAlertText } from '#/ui/kit/notices/showAlertText'

const MAX_PIPS = 8

const SLOT = slotKeyOf('msg_cap_rewarded')

/** After this time, the report of the video goes on in the background. Until then, no other video can be watched. */
const TIMEOUT_MS = 6 * SECOND

async function grantMessage(): Promise<boolean | null> {
  if (!useMessages.getState().watchForMessage()) return false
  // If no ad network can play, none has reported the video either. Without this report the server would go on refusing.
  if (!playableUnits().length) recordAdEvent(SLOT, 'complete', 'house')
  // The server keeps its own count, so it is requested again once the server knows of the video.
  const report = flushAdEvents().then((isTold) => isTold && refreshThreads())
  const isAnswered = await Promise.race([report, pause(TIMEOUT_MS)])
  if (capLeft(useMessages.getState(), false) > 0) return true
  // The day's videos were already watched on another phone.
  if (isAnswered) return false
  showAlertText({ id: 'msg.cap', title: 'msg.cap.late', place: 'bottom' })
  return null
}

/** How many people the user may still write to for the first time today. */
export function CapBar({ left }: { left: number }) {
  const t = useT()
  const num = useNum()
  const dir = useDir()
  const cap = useMessages(({ capServer }) => capServer?.cap ?? FREE_FIRST_MESSAGES)
  const canWatch = useMessages((state) => countVideo(state) !== null)
  const play = useOfferedAd('msg_cap_rewarded')
  if (!Number.isFinite(left)) return null
  const out = left <= 0
  const used = Math.max(0, cap - left)
  return (
    <div dir={dir} className={cn('mb-2 flex flex-wrap items-center gap-2.5 px-3.5', out && 'rounded-2xl bg-gold-soft py-3 text-gold')}>
      {!out && (
        <span aria-hidden="true" className="flex gap-[3px]">
          {Array.from({ length: Math.min(cap, MAX_PIPS) }, (_, k) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the pip
            <i key={k} className={cn('h-1 w-3 rounded-full', k < used ? 'bg-surface-3' : 'bg-gold-metal')} />
          ))}
        </span>
      )}
      <span className={cn('tiny min-w-0 flex-1', !out && 'text-ink-muted')}>
        {out ? t('msg.cap.out') : t('msg.cap.left', { n: num(left) })}
      </span>
      {out && canWatch && play && (
        <Button variant="gold" size="sm" block icon={<Play size={14} fill="currentColor" />} onClick={() => void play(grantMessage)}>
          {t('msg.cap.watch')}
        </Button>
      )}
    </div>
  )
}
