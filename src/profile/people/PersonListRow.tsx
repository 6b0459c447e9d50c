import { MapPin } from 'lucide-react'
import { useFlavor } from '#/core/access/flavor'
import { useNow } from '#/core/clock/useNow'
import { useLocale, useNum, usePick, useT } from '#/core/i18n/hooks'
import { lastSeenLabel } from '#/core/text/durations'
import { MINUTE } from '#/lib/time'
import type { BareFace } from '#/people/peopleListsStore'
import type { Person } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Photo } from '#/ui/identity/Photo'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { RepeatViewsChip } from './RepeatViewsChip'

/** A person in a list, with the number of their visits. */
export function PersonListRow({ person, onOpen }: { person: Person; onOpen: () => void }) {
  const num = useNum()
  const pick = usePick()
  const { around } = useFlavor()
  const gold = useWalletStore((wallet) => wallet.gold)
  const city = around && pick(person.city)
  return (
    <ListRow
      lead={<PersonAvatar person={person} presence />}
      title={
        <PersonName person={person}>
          {around && person.age > 0 && <span className="font-normal text-ink-muted">{num(person.age)}</span>}
        </PersonName>
      }
      hint={
        city && (
          <span className="inline-flex items-center gap-1">
            <MapPin size={12} aria-hidden="true" />
            {city}
          </span>
        )
      }
      // Without Gold, the list of views hides who has come, so other lists don't tell it either.
      trailing={around && gold && person.visit && <ViewerCount {...person.visit} />}
      onClick={onOpen}
    />
  )
}

/** A hidden person, with a blurred photo and placeholders. */
export function HiddenRow({ face: { src, avatar, n = 0, at }, place }: { face: Omit<BareFace, 'name'>; place: number }) {
  const bar = 'block h-2.5 rounded-full bg-surface-3'
  return (
    <div className="flex min-h-15.5 items-center gap-3 px-3 py-2">
      <span className="size-11 shrink-0 overflow-hidden rounded-full">
        <Photo src={src} fallback={avatar} tiny className="scale-125 blur-[4.5px]" />
      </span>
      <span aria-hidden="true" className="grid flex-1 gap-2">
        <span className={bar} style={{ width: `${38 + 11 * (place % 4)}%` }} />
        <span className={bar} style={{ width: `${24 + 9 * (place % 3)}%` }} />
      </span>
      {n > 0 && <ViewerCount n={n} at={at} />}
    </div>
  )
}

function ViewerCount({ n, at }: { n: number; at?: number }) {
  const t = useT()
  const num = useNum()
  return (
    <span className="grid justify-items-end gap-0.5">
      <RepeatViewsChip n={n} label={t('viewers.times', { n: num(n) })} />
      {at && <AgoText at={at} />}
    </span>
  )
}

function AgoText({ at }: { at: number }) {
  const locale = useLocale()
  const now = useNow(MINUTE)
  return <span className="tiny text-ink-faint">{lastSeenLabel(Math.round((now - at) / MINUTE), locale)}</span>
}
