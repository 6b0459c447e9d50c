import { useFlavor } from '#/core/access/flavor'
import { haptic } from '#/core/device/haptics'
import { usePercent, useT } from '#/core/i18n/hooks'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { NEARBY_TITLE_KEYS } from '#/games/platform/nearbyPlayers'
import { useHubList } from '#/games/platform/sampleGames'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { QuietCity } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Sheet } from '#/ui/kit/sheets/Sheet'

interface NearbySheetProps {
  open: boolean
  onClose: () => unknown
  onPlay: (person: Person) => unknown
}

/** People nearby who may want to play. */
export function NearbySheet({ open, onClose, onPlay }: NearbySheetProps) {
  const t = useT()
  const scope = useGamesHub(({ nearbyScope }) => nearbyScope)
  const people = useHubList('nearby') ?? []
  return (
    <Sheet open={open} onClose={onClose} title={t(NEARBY_TITLE_KEYS[scope])} tall tone="grouped">
      {people.length ? (
        <ListGroup>
          {people.map((person) => (
            <NearbyPlayerRow key={person.id} person={person} onPlay={onPlay} />
          ))}
        </ListGroup>
      ) : (
        <EmptyState small drawing={<QuietCity />} title={t('game.nearby.none')} text={t('game.nearby.none.sub')} />
      )}
    </Sheet>
  )
}

export function NearbyPlayerRow({ person, onPlay }: { person: Person; onPlay: (person: Person) => unknown }) {
  const t = useT()
  const percent = usePercent()
  const { around } = useFlavor()
  return (
    <ListRow
      lead={<PersonAvatar person={person} presence />}
      title={<PersonName person={person} />}
      hint={around && person.match > 0 && t('game.all.match', { n: percent(person.match) })}
      trailing={
        <Button
          variant={person.online ? 'primary' : 'secondary'}
          size="sm"
          onClick={() => {
            haptic('medium')
            onPlay(person)
          }}
        >
          {t('game.play')}
        </Button>
      }
    />
  )
}
