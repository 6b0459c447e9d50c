import { useState } from 'react'
import { useFlavor } from '#/core/net/flavour'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { demoFaces } from '#/people/person'
import { useLocale, useT } from '#/ui/i18n/hooks'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { Button } from '#/ui/kit/Button'
import { FirstHello } from '#/ui/kit/drawings'
import { EmptyState } from '#/ui/kit/EmptyState'
import { Skeleton } from '#/ui/kit/Skeleton'

/** Nobody has written yet: an invitation to begin, with faces. */
export function InboxEmpty({ onGo }: { onGo: () => void }) {
  const t = useT()
  const locale = useLocale()
  const { around } = useFlavor()
  const faces = demoFaces(useSamplePeople(), locale, 3)
  return (
    <EmptyState
      className="pt-24"
      drawing={<FirstHello />}
      title={t('msg.empty.title')}
      text={
        <>
          {t(around ? 'msg.empty.body' : 'msg.empty.play.body')}
          <AvatarGroup items={faces} size={36} className="mt-5 flex justify-center" />
        </>
      }
      action={{ label: t(around ? 'msg.empty.cta' : 'msg.empty.play.cta'), onPress: onGo }}
    />
  )
}

const NAME_WIDTHS = [0.55, 0.4, 0.62, 0.35, 0.5, 0.45, 0.58]

export const InboxSkeleton = () => (
  <div aria-busy="true" className="pt-2">
    {NAME_WIDTHS.map((width, row) => (
      <div key={width} className="flex h-18 items-center gap-3 px-3" style={{ opacity: 1 - 0.1 * row }}>
        <Skeleton className="size-12.5 shrink-0 rounded-full" />
        <div className="flex flex-1 flex-col gap-2.5">
          <span className="flex justify-between">
            <Skeleton className="h-3.5 rounded-full" style={{ width: `${Math.round(width * 100)}%` }} />
            <Skeleton className="h-3 w-9 rounded-full" />
          </span>
          <Skeleton className="h-3 rounded-full" style={{ width: `${Math.round((1 - width) * 60 + 30)}%` }} />
        </div>
      </div>
    ))}
  </div>
)

export function InboxOffline({ onRetry }: { onRetry: () => Promise<unknown> }) {
  const t = useT()
  const [busy, setBusy] = useState(false)
  return (
    <div className="flex flex-col items-center gap-4 px-8 pt-28 text-center">
      <p className="text-ink-muted">{t('msg.inbox.offline')}</p>
      <Button
        size="sm"
        loading={busy}
        onClick={async () => {
          setBusy(true)
          await onRetry().catch(() => {})
          setBusy(false)
        }}
      >
        {t('msg.inbox.retry')}
      </Button>
    </div>
  )
}
