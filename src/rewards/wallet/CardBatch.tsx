import { useLever } from '#/core/access/bootstrapStore'
import { useNum, useT } from '#/core/i18n/hooks'
import { Card } from '#/ui/kit/Card'
import { useAdsConfig } from '../ads/adsConfig'
import { useCardBatch } from '../useCardBatch'
import { useWalletStore } from '../walletStore'

/** The discovery cards of the current batch: how many are left, when the next batch comes, and how many cards videos add. */
export function CardBatch() {
  const t = useT()
  const num = useNum()
  const videos = useWalletStore((wallet) => wallet.videos)
  const { isFree, left, size, refillMinutes } = useCardBatch()
  const videoCards = useLever('deck.video_cards', 10)
  const { enabled } = useAdsConfig()
  const mostVideos = useLever('deck.videos_per_window', 6)
  if (isFree) return <Card className="h3 px-4 py-4">{t('wallet.batch.unlimited')}</Card>
  const more =
    mostVideos === 0
      ? t('wallet.batch.videoFree', { n: num(videoCards) })
      : videos >= mostVideos
        ? t('wallet.batch.videoDone')
        : t('wallet.batch.videoLeft', { n: num(mostVideos - videos) })
  return (
    <Card className="flex flex-col gap-2.5 p-4">
      <p className="flex flex-wrap items-baseline gap-x-1.5">
        <span className="h3">{t('wallet.batch.left', { n: num(left) })}</span>
        <span className="small text-ink-muted">{t('wallet.batch.of', { n: num(size) })}</span>
        {refillMinutes !== null && (
          <span className="small ms-auto font-medium text-brand">{t('wallet.batch.refill', { n: num(refillMinutes) })}</span>
        )}
      </p>
      <span className="h-1.5 overflow-hidden rounded-full bg-fill">
        <span className="block h-full rounded-full bg-cosmic" style={{ width: `${Math.round((left / size) * 100)}%` }} />
      </span>
      {enabled['deck.exhausted.rewarded'] && <p className="small text-ink-muted">{more}</p>}
    </Card>
  )
}
