import { Check } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { SearchInput } from '#/ui/kit/fields/SearchInput'
import { LongList } from '#/ui/kit/lists/LongList'
import { FirstHello, NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { useIsBlocked } from './blocked'
import { findNamesakes, findPeople } from './findPeople'
import { useFriendIds } from './followStore'
import type { Person } from './person'
import { type PeopleByName, usePeopleByName } from './usePeopleByName'

interface PeoplePickerProps {
  /** The people to choose from, the closest first. */
  people: readonly Person[]
  /** If `people` are still loading, or couldn't be loaded. */
  source?: Pick<PeopleByName, 'state' | 'retry'>
  /** Other people that the search by name can find: only friends, or anybody. */
  others?: 'friends' | 'anybody'
  /** For `others`: the text that is shown instead of people until there is a name to search for. */
  nobody?: string
  /** The ids of the chosen people, if several can be chosen. They stay in the list even if they are blocked. */
  chosen?: readonly number[]
  /** Shows a list of names instead of large faces. */
  rows?: boolean
  onPick: (person: Person) => void
}

/** Lets the user choose people in a sheet, from the given ones or by searching for a name. */
export function PeoplePicker({ people, source, others, nobody, chosen, rows = false, onPick }: PeoplePickerProps) {
  const t = useT()
  const [query, setQuery] = useState('')
  /** Those whom only the search has found stay in the list, so that the user sees whom they have chosen. */
  const [picked, setPicked] = useState<readonly Person[]>([])
  /** They keep their places. Otherwise, a new message moves its sender up, and the next tap chooses somebody else. */
  const [before] = useState(people)
  const byId = new Map(people.map((person) => [person.id, person]))
  const inPlace = [...before.flatMap(({ id }) => byId.get(id) ?? []), ...people]
  const isBlocked = useIsBlocked()
  const friends = useFriendIds()
  const named = usePeopleByName(others ? query : '')
  const far = named.people.filter(({ id }) => others === 'anybody' || friends.includes(id))
  const found = new Map<number, Person>()
  for (const person of [...findPeople([...inPlace, ...(others ? picked : [])], query), ...far])
    if (!found.has(person.id) && (!isBlocked(person.id) || chosen?.includes(person.id))) found.set(person.id, person)

  const hasNamesake = findNamesakes([...found.values()])

  const { state, retry } = source && named.state === 'known' ? source : named
  const isSearched = nobody ? named.isSearching : query.trim() !== ''
  const Choice = rows ? NameChoice : FaceChoice
  return (
    <>
      <div className="sticky -top-1 z-1 -mx-5 bg-surface px-5 pt-1 pb-2">
        <SearchInput label={t('explore.share.search')} value={query} onChange={setQuery} />
      </div>
      {!found.size && state === 'waiting' && <ListSkeleton rows={3} faces />}
      {!found.size && state === 'lost' && <OfflineState onRetry={retry} className="pt-0 pb-4" />}
      {!found.size && state === 'known' && (
        <EmptyState
          small
          drawing={isSearched ? <NothingFound /> : <FirstHello />}
          title={isSearched ? t('explore.share.noMatch') : (nobody ?? t('explore.share.nobody'))}
          text={!isSearched && !nobody && t('explore.share.nobody.sub')}
        />
      )}
      <LongList
        items={[...found.values()]}
        rowHeight={rows ? 56 : 39}
        className={rows ? undefined : 'grid grid-cols-3 gap-x-2 gap-y-4 pt-2 pb-2'}
      >
        {(person) => (
          <Choice
            key={person.id}
            person={person}
            username={hasNamesake(person) ? person.username : undefined}
            on={chosen?.includes(person.id)}
            onPick={() => {
              haptic('select')
              setPicked([...picked, person])
              onPick(person)
            }}
          />
        )}
      </LongList>
    </>
  )
}

interface ChoiceProps {
  person: Person
  /** Only if somebody else in the list has the same name. */
  username: string | undefined
  /** Whether the person is chosen. Undefined if a single tap is enough. */
  on?: boolean
  onPick: () => void
}

const Username = ({ username }: Pick<ChoiceProps, 'username'>) =>
  username && (
    <span dir="ltr" className="tiny max-w-full truncate text-ink-muted">
      @{username}
    </span>
  )

function FaceChoice({ person, username, on, onPick }: ChoiceProps) {
  const name = person.name
  return (
    <PlainButton
      aria-pressed={on}
      className="flex min-w-0 flex-col items-center gap-1.5 transition-transform duration-150 ease-kv active:scale-95"
      onClick={onPick}
    >
      <span className={cn('relative rounded-full transition-shadow', on && 'ring-3 ring-brand')}>
        <PersonAvatar person={person} size={72} />
        {on && (
          <span className="absolute end-0 bottom-0 grid size-6 place-items-center rounded-full bg-brand text-on-brand ring-2 ring-ground">
            <Check aria-hidden="true" size={14} strokeWidth={3} />
          </span>
        )}
      </span>
      <span {...langAndDir(name)} className="small max-w-full truncate">
        {name}
      </span>
      <Username username={username} />
    </PlainButton>
  )
}

const NameChoice = ({ person, username, on, onPick }: ChoiceProps) => (
  <PlainButton aria-pressed={on} className="flex min-h-14 w-full items-center gap-3 text-start" onClick={onPick}>
    <PersonAvatar person={person} />
    <span className="flex min-w-0 flex-1 flex-col items-start">
      <PersonName person={person} className="h3" />
      <Username username={username} />
    </span>
    <span
      aria-hidden="true"
      className={cn(
        'grid size-6 shrink-0 place-items-center rounded-full',
        on ? 'bg-brand text-on-brand' : 'inset-ring-2 inset-ring-line-strong',
      )}
    >
      {on && <Check size={14} strokeWidth={3} />}
    </span>
  </PlainButton>
)
