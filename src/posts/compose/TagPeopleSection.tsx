import { Check, Search, UserPlus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import type { Person } from '#/people/person'
import { useBlocksStore } from '#/safety/blocks/blocksStore'
import { useList, usePick, useT } from '#/ui/i18n/hooks'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { PersonFace } from '#/ui/identity/PersonFace'
import { Button } from '#/ui/kit/Button'
import { cn } from '#/ui/kit/cn'
import { Input } from '#/ui/kit/Input'
import { ListRow } from '#/ui/kit/ListRow'
import { Sheet } from '#/ui/kit/Sheet'
import { searchPeople } from '../feed/search/searchPeople'

const MAX_TAGS = 8

interface TagPeopleSectionProps {
  tags: readonly Person[]
  onTags: (tags: Person[]) => void
}

/** The people in a post: a row, and the sheet in which they are chosen. */
export function TagPeopleSection({ tags, onTags }: TagPeopleSectionProps) {
  const t = useT()
  const pick = usePick()
  const list = useList()
  const [open, setOpen] = useState(false)
  const [query, setQuery] = useState('')
  return (
    <>
      <ListRow
        icon={<UserPlus size={19} />}
        tone="love"
        title={t('compose.tag')}
        hint={tags.length ? list(tags.map(({ name }) => pick(name))) : t('compose.tag.sub')}
        value={tags.length > 0 && <AvatarGroup items={tags.map(({ photos, fallback }) => ({ src: photos[0], fallback }))} size={26} />}
        onClick={() => setOpen(true)}
      />
      <Sheet
        open={open}
        onClose={() => setOpen(false)}
        title={t('compose.tag')}
        size={0.72}
        footer={
          <Button variant="primary" size="lg" block onClick={() => setOpen(false)}>
            {t('editor.done')}
          </Button>
        }
      >
        <Input
          value={query}
          aria-label={t('compose.tag.search')}
          placeholder={t('compose.tag.search')}
          enterKeyHint="search"
          icon={<Search size={18} />}
          onChange={(event) => setQuery(event.target.value)}
          onClear={() => setQuery('')}
        />
        <Candidates query={query.trim().replace(/^@/, '')} tags={tags} onTags={onTags} />
      </Sheet>
    </>
  )
}

function useCandidates(query: string): readonly Person[] {
  const friends = usePeopleListsStore(({ lists }) => lists.friends.people)
  const blocked = useBlocksStore(({ ids }) => ids)
  const [found, setFound] = useState<readonly Person[]>([])
  useEffect(() => void usePeopleListsStore.getState().load('friends'), [])
  useEffect(() => {
    if (query.length < 2) return setFound([])
    const stop = new AbortController()
    searchPeople(query, stop.signal).then(
      ({ people }) => stop.signal.aborted || setFound(people),
      () => stop.signal.aborted || setFound([]),
    )
    return () => stop.abort()
  }, [query])

  const wanted = query.toLowerCase()
  const near = friends.filter(({ name }) => name.fa.includes(wanted) || name.en.toLowerCase().includes(wanted))
  const byId = new Map([...found, ...near].map((person) => [person.id, person]))
  const order = [...new Set([...near, ...found].map(({ id }) => id))]
  return order.filter((id) => !blocked.includes(id)).map((id) => byId.get(id)!)
}

function Candidates({ query, tags, onTags }: TagPeopleSectionProps & { query: string }) {
  const t = useT()
  const pick = usePick()
  const people = useCandidates(query)
  if (!people.length) return <p className="py-10 text-center text-ink-muted">{t('compose.tag.none')}</p>
  return (
    <ul className="py-2">
      {people.map((person) => {
        const chosen = tags.some(({ id }) => id === person.id)
        return (
          <li key={person.id}>
            <button
              type="button"
              aria-pressed={chosen}
              className="flex min-h-14 w-full items-center gap-3 text-start"
              onClick={() => {
                haptic('select')
                if (chosen) onTags(tags.filter(({ id }) => id !== person.id))
                else if (tags.length < MAX_TAGS) onTags([...tags, person])
              }}
            >
              <PersonFace person={person} />
              <span className="h3 min-w-0 flex-1 truncate">{pick(person.name)}</span>
              <span
                aria-hidden="true"
                className={cn(
                  'grid size-6 shrink-0 place-items-center rounded-full',
                  chosen ? 'bg-brand text-on-brand' : 'inset-ring-2 inset-ring-line-strong',
                )}
              >
                {chosen && <Check size={14} strokeWidth={3} />}
              </span>
            </button>
          </li>
        )
      })}
    </ul>
  )
}
