import type { ReactNode } from 'react'
import { useNum } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { Avatar } from '#/ui/identity/Avatar'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { PlayerButton } from '../reactions/PlayerButton'

interface EndRow {
  key: string | number
  place: number
  name: string
  src?: string | null
  fallback?: string | null
  /** The seat's colour. */
  color: string
  /** The player's statistics, such as the number of captures. */
  line?: ReactNode
  /** A picture at the end of the row, such as the player's pawn. */
  toy?: ReactNode
  me?: boolean
  /** A tap on the row shows this person. */
  person?: Person | null
}

/** All players of the match, the winner first. */
export function EndRows({ rows }: { rows: readonly EndRow[] }) {
  const num = useNum()
  return (
    <Card className="end-slide divide-y divide-line overflow-hidden rounded-[26px]">
      {rows.map(({ key, place, name, src, fallback, color, line, toy, me, person }) => (
        <div
          key={key}
          className="relative flex min-h-16 items-center gap-3 px-3 py-2"
          style={me ? { background: `color-mix(in srgb, ${color} 13%, transparent)` } : undefined}
        >
          <b
            className={cn('small grid size-7 shrink-0 place-items-center rounded-full', place === 1 && 'bg-gold-fill text-on-gold')}
            style={place === 1 ? undefined : { background: `color-mix(in srgb, ${color} 26%, var(--kv-surface))` }}
          >
            {num(place)}
          </b>
          <Avatar src={src} fallback={fallback} size={40} frame={color} />
          <span className="min-w-0 flex-1">
            <b {...langAndDir(name)} className="h3 block w-fit max-w-full truncate">
              {name}
            </b>
            {line && <span className="small block truncate text-ink-muted">{line}</span>}
          </span>
          {toy}
          {person && <PlayerButton name={name} onClick={() => openPersonSheet(person)} />}
        </div>
      ))}
    </Card>
  )
}
