import { ChevronRight } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { PlainButton } from '../buttons/PlainButton'
import { SwitchTrack } from '../buttons/SwitchTrack'
import { cn } from '../cn'
import { IconTile } from '../pictures/IconTile'
import { Badge } from '../text/Badge'
import type { Tone } from '../tones'
import './ListRow.css'

interface ListRowProps {
  title: ReactNode
  hint?: ReactNode
  /** Lets title and hint wrap instead of truncating them. */
  wrap?: boolean
  icon?: ReactNode
  /** The colour of the icon's tile. */
  tone?: Tone
  /** Replaces the icon's tile, for example with an avatar or a picture. */
  lead?: ReactNode
  /** Only for something that needs the user's attention. Replaces `value`. */
  badge?: ReactNode
  badgeTone?: Tone
  value?: ReactNode
  /** Replaces the chevron at the end. A button there has its own action. */
  trailing?: ReactNode
  chevron?: boolean
  danger?: boolean
  disabled?: boolean
  onClick?: () => void
  /** If set, the whole row is a switch. */
  checked?: boolean
  onChange?: (checked: boolean) => void
  /** Lets `?focus=` scroll to the row. */
  id?: string
  className?: string
}

/** A row of a `ListGroup`. */
export function ListRow({
  title,
  hint,
  wrap = false,
  icon,
  tone = 'brand',
  lead,
  badge,
  badgeTone = 'brand',
  value,
  trailing,
  chevron = true,
  danger = false,
  disabled = false,
  onClick,
  checked,
  onChange,
  id,
  className,
}: ListRowProps) {
  const end = useId()
  const isSwitch = checked !== undefined
  const words = (
    <>
      <span className={cn('h3', wrap ? 'block' : 'line-clamp-2', danger ? 'text-danger' : 'text-ink')}>{title}</span>
      {hint && <span className={cn('tiny text-ink-muted', wrap ? 'block text-pretty leading-[1.7]' : 'line-clamp-2')}>{hint}</span>}
    </>
  )
  const detail = badge || value
  return (
    <div
      data-row={id}
      className={cn(
        'kv-focusable relative flex soft:min-h-15.5 items-center gap-3 soft:px-3 soft:py-2 transition-transform duration-150 ease-kv has-[[data-press]:active]:scale-[0.985]',
        disabled && 'opacity-45',
        className,
      )}
    >
      {lead ?? (icon && <IconTile tone={danger ? 'danger' : tone}>{icon}</IconTile>)}
      {/* With large text, a long value moves below the title. */}
      <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3">
        {onClick || isSwitch ? (
          <PlainButton
            data-press
            disabled={disabled}
            {...(isSwitch && { role: 'switch', 'aria-checked': checked })}
            aria-describedby={detail ? end : undefined}
            // Its touch area is the whole row.
            className="min-w-0 flex-[1_1_5em] wrap-anywhere text-start outline-none after:absolute after:inset-0 after:rounded-field after:-outline-offset-2 focus-visible:after:outline-2 focus-visible:after:outline-brand"
            feel="select"
            onClick={() => {
              if (isSwitch) onChange?.(!checked)
              else onClick?.()
            }}
          >
            {words}
          </PlainButton>
        ) : (
          <div className="min-w-0 flex-[1_1_5em] wrap-anywhere">{words}</div>
        )}
        {detail && (
          <span id={end} className="small max-w-[calc(45%+36px)] shrink-0 truncate text-ink-muted">
            {badge ? (
              <Badge tone={badgeTone} className="font-bold">
                {badge}
              </Badge>
            ) : (
              value
            )}
          </span>
        )}
      </div>
      {isSwitch && <SwitchTrack checked={checked} />}
      {trailing && (
        <span className="pointer-events-none relative z-1 shrink-0 [&_:is(a,button,input)]:pointer-events-auto">{trailing}</span>
      )}
      {!trailing && !isSwitch && onClick && chevron && (
        <ChevronRight aria-hidden="true" size={18} className="mirror shrink-0 text-ink-faint" />
      )}
    </div>
  )
}
