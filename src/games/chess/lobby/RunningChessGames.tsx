/*
 * Picks the chess games out of the hub's active ones and gives each a row that leads to its match.
 * It only reads the hub store; the lobby screen asks for the refresh.
 */
import { useT } from '#/core/i18n/hooks'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { matchPath } from '../../platform/gamePaths'
import { useGamesHub } from '../../platform/hub/hubStore'

/** The user's running games. Most are daily ones, which wait for someone's move. */
export function RunningChessGames() {
  const t = useT()
  const navigate = useNavigate()
  // Filtering is left out of the selector, because a new array from each call would look like a
  // change to the store's hook.
  const active = useGamesHub((hub) => hub.active)
  // A hub without a list counts as an empty one, and then not even the title is drawn.
  const games = active?.filter(({ game }) => game === 'chess') ?? []
  if (!games.length) return null
  return (
    <ListGroup title={t('chess.active.title')}>
      {games.map(({ id, opponent, myTurn }) => (
        <ListRow
          key={id}
          lead={<PersonAvatar person={opponent} presence />}
          title={<PersonName person={opponent} />}
          badge={t(myTurn ? 'chess.active.yours' : 'chess.active.theirs')}
          badgeTone={myTurn ? 'brand' : 'neutral'}
          onClick={() => navigate(matchPath('chess', id))}
        />
      ))}
    </ListGroup>
  )
}
