import { Gift } from 'lucide-react'
import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { DAY } from '#/lib/time'
import { useIsBlocked } from '#/people/blocked'
import { friendsWithBirthday, useFriendBirthdays } from '#/people/friendBirthdays'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { GiftSheet } from '#/rewards/gifts/GiftSheet'
import { useGiftsStore } from '#/rewards/gifts/giftsStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { ListRow } from '#/ui/kit/lists/ListRow'

/** Friends who have their birthday about now, with a button to send a gift. */
export function FriendBirthdays({ now, active }: { now: number; active: boolean }) {
  const t = useT()
  const birthdays = useFriendBirthdays()
  const isBlocked = useIsBlocked()
  const sent = useGiftsStore((gifts) => gifts.sent)
  const [to, setTo] = useState<Person | null>(null)
  const [giving, setGiving] = useState(false)
  // The response contains each friend's whole card, so it is requested only when the user opens this page.
  useLoad(active && (() => useFriendBirthdays.getState().load()), [])

  const hasGift = ({ id }: Person) =>
    sent.some(({ who, occasion, at }) => who === String(id) && occasion === 'birthday' && now - at < 3 * DAY)
  const friends = friendsWithBirthday(birthdays, now).filter(({ id }) => !isBlocked(id))
  if (!friends.length) return null
  return (
    <Card className="divide-y divide-line">
      {friends.map((person) => (
        <ListRow
          key={person.id}
          lead={<PersonAvatar person={person} />}
          title={t('bday.friend', { name: person.name })}
          hint={!hasGift(person) && t('bday.friend.sub')}
          trailing={
            !hasGift(person) && (
              <Button
                variant="tonal"
                tone="love"
                aria-label={t('bday.give')}
                className="w-11 px-0"
                icon={<Gift size={20} aria-hidden="true" />}
                onClick={() => {
                  setTo(person)
                  setGiving(true)
                }}
              />
            )
          }
          className="min-h-17 px-3.5"
          onClick={() => openPersonSheet(person)}
        />
      ))}
      {to && (
        <GiftSheet
          open={giving}
          onClose={() => setGiving(false)}
          to={String(to.id)}
          toName={to.name}
          toPhoto={to.photos[0]}
          toAvatar={to.fallback}
        />
      )}
    </Card>
  )
}
