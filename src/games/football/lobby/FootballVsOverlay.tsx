/*
 * Shows the two players of a found match and counts down before it opens. The outer component
 * decides once whether there is still time for that. If not, it reports the end at once, otherwise
 * the inner one plays the sound, runs its timers and reports the end itself. Both sides are drawn
 * by the same part, which adds a spinning reel for an opponent found by search.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { preloadSoundGroups } from '#/core/sound/samples'
import { playSfx } from '#/core/sound/sfx'
import { OpponentReel } from '#/games/platform/match/OpponentReel'
import { ReelFrame } from '#/games/platform/match/ReelFrame'
import type { Identity } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { cn } from '#/ui/kit/cn'
import type { GameMatch } from '../../platform/match/gameMatch'
import { useFootballStore } from '../footballStore'
import { isClub } from '../kit'
import { FOOTBALL_DEFAULTS } from '../kitCatalogue'
import type { FootballPlayer } from '../match/footballWire'
import { KitArt } from '../stage/KitArt'
import './lobby.css'

/** The countdown's values (0 is "go"), each with its time in ms. */
const COUNT = [
  [3, 0],
  [2, 935],
  [1, 1870],
  [0, 2805],
] as const
/**
 * The last step, 0, comes at 2805 ms, so "go" stays for 1135 ms before the match opens.
 */
const DONE_MS = 3940
/**
 * Shorter than the 935 ms until the 2 appears, so the reel's spin time ends while the 3 is still
 * shown.
 */
const SPIN_MS = 900

interface FootballVsOverlayProps {
  match: GameMatch
  /**
   * Tells the two players apart. The player with this id is drawn as the user, the other one as
   * the opponent.
   */
  myId: number | null
  /** The opponent was found by a search, not invited by the user. */
  drawn: boolean
  onDone: () => void
}

/** Shows both players and the countdown before a match. If the countdown would already be over, the match opens at once. */
export function FootballVsOverlay(props: FootballVsOverlayProps) {
  const { match, onDone } = props
  // Decided in the state's initializer, so a countdown that has begun isn't cut off by a later
  // render. With a start at 10000, the countdown is skipped from server time 13940 on. A match
  // without a start time gets the countdown.
  const [runs] = useState(() => !!match.started_at && match.started_at + DONE_MS <= serverNow())
  // Calls the newest onDone without making it a dependency. The lobby passes a new function on
  // each render, which would otherwise run the effect again.
  const done = useEffectEvent(onDone)
  useEffect(() => {
    if (runs) done()
  }, [runs])
  return !runs && <Countdown {...props} />
}

function Countdown({ match, myId, drawn, onDone }: FootballVsOverlayProps) {
  const t = useT()
  const num = useNum()
  const [count, setCount] = useState<number>(COUNT[0][0])
  const done = useEffectEvent(onDone)

  useEffect(() => {
    preloadSoundGroups(['football'])
    playSfx('vs-football')
    haptic('success')
    // The timers are all set at the start, each with its time from the beginning, so a late one
    // doesn't push back those after it. The last value, 0, gets the stronger haptic.
    const timers = COUNT.map(([left, at]) =>
      setTimeout(() => {
        setCount(left)
        haptic(left ? 'light' : 'success')
      }, at),
    )
    timers.push(setTimeout(() => done(), DONE_MS))
    // Leaving early stops the remaining steps, and also the call that would open the match.
    return () => timers.forEach(clearTimeout)
  }, [])

  const me = useMePerson()
  // The club from the user's own store, which stands in when the match carries no kit for the
  // user.
  const worn = useFootballStore(({ kit }) => kit.club)
  const players = match.players as FootballPlayer[]
  // A player's user can be missing, so that is checked before the id is compared.
  const ownPlayer = players.find(({ user }) => user && user.id === myId)
  // Compares the objects themselves, so an opponent without user data is found as well.
  const other = players.find((player) => player !== ownPlayer)
  const opponent = toPersonCached(other?.user)

  return (
    <div data-theme="dark" role="dialog" aria-modal="true" aria-label={t('football.vs.title')} className="fb-vs text-ink">
      <Side person={opponent} club={other?.kit?.club ?? FOOTBALL_DEFAULTS.club} seed={match.id} drawn={drawn} className="is-them" />
      <div className="fb-vs-middle">
        <span className="small rounded-full bg-surface px-3.5 py-1.5 font-bold shadow-elev-2">{t('football.vs.found')}</span>
        <span aria-live="assertive" className="grid h-28 place-items-center">
          <b key={count} className={cn('fb-vs-count', !count && 'is-go')}>
            {count ? num(count) : t('football.vs.go')}
          </b>
        </span>
      </div>
      <Side person={me} club={ownPlayer?.kit?.club ?? worn} className="is-me" />
    </div>
  )
}

interface SideProps {
  person: Identity | null
  club: string
  /**
   * The match id is passed here for the reel. The user's own side has no reel and leaves this at
   * 0.
   */
  seed?: number
  drawn?: boolean
  className: string
}

/**
 * Copes with a person who isn't known: the reel needs one, so the plain avatar with an empty
 * person takes its place, and the name becomes dots. A club id that isClub doesn't accept is drawn
 * as the default club.
 */
const Side = ({ person, club, seed = 0, drawn = false, className }: SideProps) => (
  <div className={cn('fb-vs-side', className)}>
    <div className="fb-vs-player">
      <span className="relative">
        {drawn && person ? (
          <OpponentReel opponent={person} seed={seed} spinMs={SPIN_MS} />
        ) : (
          <ReelFrame>
            <PersonAvatar person={person ?? {}} size="xl" eager className="block" />
          </ReelFrame>
        )}
        <span className="-end-3 -bottom-1 absolute drop-shadow-lg">
          <KitArt kind="club" id={isClub(club) ? club : FOOTBALL_DEFAULTS.club} size={52} round={false} />
        </span>
      </span>
      <PersonName person={person ?? { name: '…' }} className="h1" />
    </div>
  </div>
)
