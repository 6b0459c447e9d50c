import { MapPin, SlidersHorizontal } from 'lucide-react'
import { useNum, usePercent, useT } from '#/core/i18n/hooks'
import { useDistanceText } from '#/core/text/distance'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { QuietCity } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { type PickProps, pickPerson } from './PeopleStrip'

interface RadarPeopleListProps extends PickProps {
  /** Number of people in the area, including those not listed. */
  total: number
  /** The people have loaded. */
  ready: boolean
  onFilter?: () => void
}

/** The list beside the map on wide screens. */
export function RadarPeopleList({ total, ready, onFilter, ...props }: RadarPeopleListProps) {
  const t = useT()
  const num = useNum()
  return (
    <aside className="flex h-full w-95 shrink-0 flex-col bg-surface">
      <header className="flex items-center gap-3 p-4">
        <div className="me-auto">
          <h1 className="h1">{t('radar.title')}</h1>
          <p className="small text-ink-muted">{t('radar.here', { n: num(total) })}</p>
        </div>
        {onFilter && (
          <IconButton label={t('radar.filter')} onClick={onFilter}>
            <SlidersHorizontal size={20} />
          </IconButton>
        )}
      </header>
      {props.people.length ? (
        <ul className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-4 pb-4">
          {props.people.map((person) => (
            <li key={person.id}>
              <ListedPerson {...props} person={person} />
            </li>
          ))}
        </ul>
      ) : !ready ? (
        <ListSkeleton faces />
      ) : (
        <EmptyState small drawing={<QuietCity />} title={t('radar.empty.title')} text={t('radar.empty.body')} />
      )}
    </aside>
  )
}

function ListedPerson({ person, ...props }: PickProps & { person: PickProps['people'][number] }) {
  const t = useT()
  const num = useNum()
  const percent = usePercent()
  const distance = useDistanceText()
  const selected = person.id === props.selectedId
  return (
    <PlainButton
      aria-pressed={selected}
      className={cn(
        'flex w-full items-center gap-3 rounded-card p-3 text-start',
        selected ? 'inset-ring-[1.5px] inset-ring-brand bg-brand-soft' : 'bg-fill',
      )}
      onClick={() => pickPerson(props, person)}
    >
      <PersonAvatar person={person} size="lg" presence />
      <span className="flex min-w-0 flex-1 flex-col gap-1">
        <PersonName person={person} className="h3">
          {person.age > 0 && <span className="text-ink-muted">{num(person.age)}</span>}
        </PersonName>
        <span className="small flex items-center gap-1 text-ink-muted">
          <MapPin size={14} />
          {distance(props.distances.get(person.id))}
        </span>
        <span className="tiny flex items-center gap-2 text-ink-muted">
          <span className="h-1 flex-1 overflow-hidden rounded-full bg-line">
            <span className="block h-full rounded-full bg-love" style={{ width: `${person.match}%` }} />
          </span>
          {percent(person.match)} {t('around.match')}
        </span>
      </span>
    </PlainButton>
  )
}
