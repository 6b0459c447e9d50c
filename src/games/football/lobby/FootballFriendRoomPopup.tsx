import { Play } from 'lucide-react'
import { useEffect } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { useMyUserId } from '#/people/ownIdentity'
import { toPersonCached } from '#/people/toPersonCached'
import { usePick, useT } from '#/ui/i18n/hooks'
import { PersonFace } from '#/ui/identity/PersonFace'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'
import { matchPath } from '../../platform/gamePaths'
import type { GameMatch } from '../../platform/match/gameMatch'
import { setFootballPreload } from '../match/footballCalls'
import { opensByItself } from './friendMatch'
import { useFriendMatch } from './friendMatchStore'

const drop = () => useFriendMatch.setState({ match: null })

/** A friend has sat down at the table that waited for them: the way to the match, from wherever the person is. */
export function FootballFriendRoomPopup() {
  const t = useT()
  const { pathname } = useLocation()
  const { match } = useFriendMatch()
  // Whoever is at the games or at football comes to the match without being asked.
  const isThere = opensByItself(pathname)
  useEffect(() => {
    if (isThere) drop()
  }, [isThere])
  return (
    <Sheet open={match !== null && !isThere} onClose={drop} title={t('football.room.accepted.sub')} header={null}>
      {match && <FriendCame match={match} />}
    </Sheet>
  )
}

function FriendCame({ match }: { match: GameMatch }) {
  const t = useT()
  const pick = usePick()
  const navigate = useNavigate()
  const mine = useMyUserId()
  const friend = toPersonCached(match.players.find(({ user }) => user && user.id !== mine)?.user)
  return (
    <div className="flex flex-col items-center pt-4 text-center">
      <PersonFace person={friend ?? {}} size={84} frame="var(--kv-pitch-red)" />
      <h2 className="h1 mt-4 text-balance">{t('football.room.accepted', { name: friend ? pick(friend.name) : '' }).trim()}</h2>
      <p className="mt-1 text-ink-muted">{t('football.room.accepted.sub')}</p>
      <Button
        variant="primary"
        size="lg"
        block
        className="mt-6"
        icon={<Play size={18} fill="currentColor" className="mirror" />}
        onClick={() => {
          haptic('select')
          setFootballPreload(match)
          navigate(matchPath('football', match.id))
          drop()
        }}
      >
        {t('football.room.accepted.go')}
      </Button>
    </div>
  )
}
