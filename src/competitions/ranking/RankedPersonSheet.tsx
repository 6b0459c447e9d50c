import { useDistanceFromMe } from '#/account/distanceOrigin'
import { useFlavor } from '#/core/access/flavor'
import { usePercent, useT } from '#/core/i18n/hooks'
import { useDistanceText } from '#/core/text/distance'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { Badge } from '#/ui/kit/text/Badge'

interface RankedPersonSheetProps {
  person: Person | null
  onClose: () => void
  onInvite: (person: Person) => void
}

/** A person from a leaderboard, with a button to invite them to a game. */
export function RankedPersonSheet({ person, onClose, onInvite }: RankedPersonSheetProps) {
  return (
    <Sheet open={person !== null} onClose={onClose} title={person ? person.name : undefined}>
      {person && <Meeting person={person} onClose={onClose} onInvite={onInvite} />}
    </Sheet>
  )
}

function Meeting({ person, onClose, onInvite }: RankedPersonSheetProps & { person: Person }) {
  const t = useT()
  const percent = usePercent()
  const distance = useDistanceText()
  const { around } = useFlavor()
  const km = useDistanceFromMe()(person)
  return (
    <div className="flex flex-col items-center gap-4 pt-1">
      <PersonAvatar person={person} size="xl" presence />
      {around && (
        <p className="flex flex-wrap justify-center gap-2">
          {km !== null && <Badge>{distance(km)}</Badge>}
          {person.match > 0 && <Badge tone="love">{t('game.all.match', { n: percent(person.match) })}</Badge>}
        </p>
      )}
      <div className="flex w-full gap-2.5 pt-1">
        <Button
          variant="primary"
          size="lg"
          className="flex-1 px-2"
          onClick={() => {
            onClose()
            onInvite(person)
          }}
        >
          {t('rank.person.invite')}
        </Button>
        <Button
          variant="secondary"
          size="lg"
          className="flex-1 px-2"
          onClick={() => {
            onClose()
            openPersonSheet(person, { distanceKm: km })
          }}
        >
          {t('rank.person.profile')}
        </Button>
      </div>
    </div>
  )
}
