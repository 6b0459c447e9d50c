import type { ReactNode } from 'react'
import { useCount } from '#/core/i18n/hooks'
import { PlainButton } from '../buttons/PlainButton'
import { cn } from '../cn'
import { IconTile } from '../pictures/IconTile'
import type { Tone } from '../tones'

export interface Stat {
  label: string
  /** Numbers are shortened, such as 2.4K. */
  value: ReactNode
  icon?: ReactNode
  tone?: Tone
  /** Shown below the label, such as avatars or a second number. */
  more?: ReactNode
  onClick?: () => void
}

interface StatRowProps {
  stats: readonly Stat[]
  /** Shows round icons above larger numbers, instead of small icons next to the labels. */
  large?: boolean
  className?: string
}

/** Two to four numbers side by side, separated by thin lines. */
export function StatRow({ stats, large = false, className }: StatRowProps) {
  const count = useCount()
  return (
    <div className={cn('flex divide-x divide-line', className)}>
      {stats.map(({ label, value, icon, tone = 'brand', more, onClick }) => {
        const figure = typeof value === 'number' ? count(value) : value
        const content = (
          <>
            {large && icon && (
              <IconTile tone={tone} className="mb-1 size-8 rounded-full">
                {icon}
              </IconTile>
            )}
            <b className={cn('tabular-nums', large ? 'text-[26px] leading-9' : 'h2')}>{figure}</b>
            <span className="tiny flex max-w-full items-center gap-1 text-ink-muted">
              {!large && icon && (
                <span aria-hidden="true" className="text-brand">
                  {icon}
                </span>
              )}
              <span className="line-clamp-2 text-balance">{label}</span>
            </span>
            {more && <span className="tiny mt-1.5 text-ink-muted">{more}</span>}
          </>
        )
        const look = 'flex min-w-0 flex-1 basis-0 flex-col items-center px-1 text-center'
        return onClick ? (
          <PlainButton
            key={label}
            className={cn(look, 'transition duration-150 ease-kv active:scale-95')}
            feel="select"
            onClick={() => onClick()}
          >
            {content}
          </PlainButton>
        ) : (
          <div key={label} className={look}>
            {content}
          </div>
        )
      })}
    </div>
  )
}
