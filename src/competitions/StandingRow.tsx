import type { ReactNode } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { MyStyledName } from '#/rewards/style/MyStyledName'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'

interface StandingRowProps {
  place: number
  person: Person | null
  /** Whether this is the user's own row. */
  mine: boolean
  points: number
  /** Below the name. */
  note: string
  /** Below the points. */
  prize?: ReactNode
  onOpen?: (person: Person) => void
}

const MEDALS = ['bg-gold-fill text-on-gold', 'bg-surface-3 text-ink', 'tone-warning bg-tone-soft text-tone']

/** One row in the standings of a cup or league. */
export function StandingRow({ place, person, mine, points, note, prize, onOpen = openPersonSheet }: StandingRowProps) {
  const t = useT()
  const num = useNum()
  const me = useMePerson()
  const shown = mine ? me : person
  return (
    <PlainButton
      disabled={mine || !person}
      className={cn(
        'flex min-h-14 w-full items-center gap-3 px-3 py-2 text-start transition-transform duration-150 ease-kv active:scale-[0.985]',
        mine && 'tone-brand bg-tone-soft',
      )}
      onClick={() => {
        if (!person) return
        haptic('select')
        onOpen(person)
      }}
    >
      <span
        className={cn(
          'tiny grid h-6 min-w-6 shrink-0 place-items-center rounded-full px-1 font-bold tabular-nums',
          MEDALS[place - 1] ?? (mine ? 'text-brand' : 'text-ink-muted'),
        )}
      >
        {num(place)}
      </span>
      {shown && <PersonAvatar person={shown} size={40} />}
      <span className="min-w-0 flex-1">
        <span className="h3 flex">
          {mine ? <MyStyledName className="truncate">{t('rank.you')}</MyStyledName> : person && <PersonName person={person} />}
        </span>
        <span className="tiny block truncate text-ink-muted">{note}</span>
      </span>
      <span className="flex shrink-0 flex-col items-end">
        <b className="h3 tabular-nums">{num(points)}</b>
        {prize}
      </span>
    </PlainButton>
  )
}
