import { useSecondsUntil } from '#/core/clock/useNow'
import { useNum } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'

const HURRY_S = 10

/** The remaining seconds of a round. Without an end, it only takes up the space. */
export function YahtzeeTurnClock({ endsAt }: { endsAt: number | null }) {
  return endsAt === null ? <span className="size-11" /> : <Seconds endsAt={endsAt} />
}

function Seconds({ endsAt }: { endsAt: number }) {
  const num = useNum()
  const left = useSecondsUntil(endsAt)
  return (
    <span
      role="timer"
      className={cn(
        'h3 grid size-11 place-items-center rounded-full tabular-nums transition-colors',
        left <= HURRY_S ? 'bg-danger-soft text-danger' : 'bg-fill text-ink-muted shadow-fill',
      )}
    >
      {num(left)}
    </span>
  )
}
