/*
 * Lets the user pick the recipient of a gift from a searchable grid in a sheet. Friends come from
 * the people lists store and chat partners from the message threads, and both are merged into one
 * list without duplicates. The search runs over the names in the user's language, and a tap hands
 * the person to the caller, which is also the one to close the sheet.
 */
import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useMessages } from '#/messages/store/messagesStore'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import type { Person } from '#/people/person'
import { usePick, useT } from '#/ui/i18n/hooks'
import { Avatar } from '#/ui/identity/Avatar'
import { Input } from '#/ui/kit/Input'
import { Sheet } from '#/ui/kit/Sheet'

interface GiftPersonPickerProps {
  open: boolean
  onClose: () => void
  onPick: (person: Person) => void
}

/** Chooses among those whom one writes with, and friends. */
export function GiftPersonPicker({ open, onClose, onPick }: GiftPersonPickerProps) {
  const t = useT()
  const pick = usePick()
  const [query, setQuery] = useState('')
  const threads = useMessages((messages) => messages.threads)
  const friends = usePeopleListsStore(({ lists }) => lists.friends.people)
  useEffect(() => {
    // Runs each time the sheet opens, not on mount, so a picker that stays closed loads nothing.
    if (open) void usePeopleListsStore.getState().load('friends')
  }, [open])

  // Official and support threads aren't people to give to, and a thread that is still a request
  // doesn't count as a contact.
  const partners = threads.filter(({ official, support, request }) => !official && !support && !request).map(({ person }) => person)
  // The map keeps the position of the first entry with an id but the value of the last. Friends 1,
  // 2 and partners 2, 3 give 1, 2, 3, with person 2 taken from the thread.
  const people = [...new Map([...friends, ...partners].map((person) => [person.id, person])).values()]
  // When empty, it matches every name, so the whole list shows.
  const wanted = query.trim().toLowerCase()
  const found = people.filter(({ name }) => pick(name).toLowerCase().includes(wanted))

  return (
    <Sheet open={open} onClose={onClose} title={t('gift.pickPerson')} detents={[0.62, 0.94]}>
      <Input
        value={query}
        placeholder={t('explore.share.search')}
        aria-label={t('explore.share.search')}
        onChange={({ currentTarget }) => setQuery(currentTarget.value)}
      />
      {found.length ? (
        <div className="mt-4 grid grid-cols-3 gap-3">
          {found.map((person) => (
            <button
              key={person.id}
              type="button"
              className="flex min-w-0 flex-col items-center gap-1.5 transition-transform duration-150 active:scale-95"
              onClick={() => {
                haptic('select')
                // The query would otherwise outlive the closed sheet, as the state belongs to this
                // component.
                setQuery('')
                onPick(person)
              }}
            >
              <Avatar src={person.photos[0]} fallback={person.fallback} size={72} />
              <span className="small w-full truncate text-center">{pick(person.name)}</span>
            </button>
          ))}
        </div>
      ) : (
        <p className="small py-10 text-center text-ink-muted">{t(wanted ? 'explore.share.noMatch' : 'explore.share.nobody')}</p>
      )}
    </Sheet>
  )
}
