import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { chatGameNameKey, HUB_VS_ART } from '../gameCatalogue'
import { GameArt } from '../hub/GameArt'
import { GameFacts } from '../hub/GameFacts'
import { useGamesHub } from '../hub/hubStore'
import { gameCatalogue } from '../tables'

interface GameOffer {
  who: Person
  game: string
}

interface IncomingInviteSheetProps {
  /** The sheet is open while this is set. */
  offer: GameOffer | null
  onClose: () => unknown
  onAccept: (game: string, who: Person) => unknown
}

/** Another user's link invites the user to play. */
export function IncomingInviteSheet({ offer, onClose, onAccept }: IncomingInviteSheetProps) {
  const t = useT()
  return (
    <Sheet open={offer !== null} onClose={onClose} title={t('gameInvite.incoming')}>
      {offer && <Offer offer={offer} onClose={onClose} onAccept={onAccept} />}
    </Sheet>
  )
}

function Offer({ offer: { who, game }, onClose, onAccept }: IncomingInviteSheetProps & { offer: GameOffer }) {
  const t = useT()
  const known = gameCatalogue(useGamesHub(({ catalogue }) => catalogue)).find(({ id }) => id === game)
  const name = t(chatGameNameKey(game))
  return (
    <div className="flex flex-col items-center text-center">
      <img src={HUB_VS_ART} alt="" draggable={false} className="h-36 w-full rounded-card object-cover" />
      <span className="-mt-11 rounded-full ring-4 ring-ground">
        <PersonAvatar person={who} size={84} presence />
      </span>
      <p className="h2 mt-3 text-balance">{t('gameInvite.incoming.body', { name: who.name, game: name })}</p>
      <div className="mt-5 flex w-full items-center gap-3 rounded-card bg-fill p-3 text-start">
        <GameArt game={game} size="sm" className="size-12 rounded-field" />
        <span className="min-w-0 flex-1">
          <span className="h3 block truncate">{name}</span>
          {known && <GameFacts game={known} />}
        </span>
      </div>
      <Button
        variant="primary"
        size="lg"
        block
        className="mt-5"
        onClick={() => {
          haptic('success')
          onAccept(game, who)
        }}
      >
        {t('gameInvite.accept')}
      </Button>
      <Button variant="ghost" size="lg" block className="mt-1" onClick={onClose}>
        {t('gameInvite.later')}
      </Button>
    </div>
  )
}
