/*
 * Draws up to three people as steps of a podium, with a crown and the highest step for the winner.
 * podiumOrder supplies both the order from left to right and each place, so the list is laid out
 * left to right even in right-to-left languages.
 */
import { useIsMe } from '#/account/ownIdentity'
import type { Person } from '#/people/person'
import { CrownArt } from '#/rewards/CrownArt'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { cn } from '#/ui/kit/cn'
import { podiumOrder } from './podiumOrder'
import './widgets.css'

interface CupLeadersProps {
  people: readonly Person[]
  onOpen?: (person: Person) => void
  /** Base size of the steps in px. */
  size?: number
}

/** The first three of a cup on a podium, the winner in the middle. */
export function CupLeaders({ people, onOpen, size = 40 }: CupLeadersProps) {
  const isMe = useIsMe()
  if (!people.length) return null
  // With the default size of 40, the winner's step is 16 px high and the others' are 10 px (40 ×
  // 0.24 = 9.6, rounded).
  return (
    <ol dir="ltr" className="flex items-end justify-center gap-1.5">
      {podiumOrder(people).map(({ item: person, place }) => {
        // The user's own place can't be opened. Without a handler, a place is a plain span with no
        // click, so that nothing looks pressable to assistive technology.
        const open = isMe(person.id) ? undefined : onOpen
        const Place = open ? 'button' : 'span'
        return (
          <li key={person.id} className="w-19 min-w-0">
            <Place
              {...(open && { type: 'button', onClick: () => open(person) })}
              className="cup-leader flex w-full flex-col items-center gap-1"
              data-place={place}
            >
              <span className={cn('cup-leader-face', place === 1 && 'mt-3.5')}>
                <PersonAvatar person={person} size={place === 1 ? 'md' : 'sm'} />
                {place === 1 && (
                  <span className="cup-leader-crown">
                    <CrownArt size={18} />
                  </span>
                )}
              </span>
              <PersonName person={person} seal={false} className="tiny px-0.5 font-medium" />
              <span className="cup-leader-step" style={{ height: Math.round(size * (place === 1 ? 0.4 : 0.24)) }} />
            </Place>
          </li>
        )
      })}
    </ol>
  )
}
