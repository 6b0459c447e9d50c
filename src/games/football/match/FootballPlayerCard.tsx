import type { CSSProperties } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { useNum, useT } from '#/core/i18n/hooks'
import { builtKey } from '#/core/i18n/translate'
import { clamp } from '#/lib/clamp'
import { SECOND } from '#/lib/time'
import { toPersonCached } from '#/people/toPersonCached'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { StyledName } from '#/ui/identity/StyledName'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { ReactionOverlay } from '../../platform/reactions/ReactionOverlay'
import { isClub, kitLabelKey } from '../kit'
import { FOOTBALL_DEFAULTS } from '../kitCatalogue'
import type { FootballSide } from '../rules/world'
import { playerOf } from './footballView'
import { useMatch } from './matchTools'
import { useMsLeft } from './useMatchClock'
import { sideColor, THROW_PX } from './useMatchTalk'

/** A player of the match with their turn clock, reactions and phrases. */
export function FootballPlayerCard({ side }: { side: FootballSide }) {
  const { view, mySide, shooter, deadline: end, span, talk, wide: vertical, openSheet } = useMatch()
  const mine = side === mySide
  const onTurn = side === shooter
  const deadline = onTurn ? end : null
  const t = useT()
  const num = useNum()
  const me = useMePerson()
  const left = useMsLeft(deadline)
  const seconds = Math.ceil(left / 1000)

  const player = playerOf(view, side)
  const person = toPersonCached(player?.user)
  const shown = mine ? me : person
  const name = mine ? t('football.match.you') : person ? person.name : '—'
  const presence = player && view.presence[player.seat]
  const isPresent = presence === undefined || presence === 'here' || presence === 'auto'
  const club = isClub(player?.kit?.club) ? player.kit.club : FOOTBALL_DEFAULTS.club
  const bubble = talk.bubbles[side]
  const turn = mine ? t('football.match.turn.yours') : t('football.match.turn.theirs', { name })
  const chip = seconds > 0 ? t('football.match.turn.chip', { n: num(seconds) }) : null

  const body = (
    <>
      <span className="fm-face">
        {/* Each update moves the ring for a second, so it aims at the value of the next one. */}
        <TurnRing share={deadline === null ? 1 : clamp((left - SECOND) / span, 0, 1)} />
        <PersonAvatar person={shown ?? {}} size={vertical ? 46 : 38} eager className="block" />
        <span
          role="img"
          aria-label={t(isPresent ? 'ludo.presence.here' : 'ludo.presence.away')}
          className={cn('fm-presence', isPresent ? 'bg-live' : 'bg-ink-faint')}
        />
        <span className="fm-throw" style={{ translate: `0 ${THROW_PX}px` }}>
          <ReactionOverlay items={talk.flights[side]} />
        </span>
      </span>
      <span className="fm-name">
        <StyledName gold={shown?.gold} look={shown?.style ?? undefined} className="truncate">
          {name}
        </StyledName>
        {shown?.seal && <VerifiedBadge kind={shown.seal} size={13} />}
      </span>
      {onTurn ? (
        <span className={cn('fm-chip', seconds > 0 && seconds <= 3 && 'is-late')}>
          <span className="truncate">{vertical ? turn : (chip ?? turn)}</span>
          {vertical && seconds > 0 && <span>{num(seconds)}</span>}
        </span>
      ) : (
        <span className="fm-club">{t(builtKey(kitLabelKey('club', club)))}</span>
      )}
    </>
  )
  return (
    <div
      className={cn('fm-card', vertical && 'is-vertical', onTurn && 'is-on')}
      style={{ '--side': sideColor(side) } as CSSProperties}
      data-side={side}
    >
      {!mine && person ? (
        <PlainButton
          aria-label={t('ludo.player.openActions', { name })}
          className="fm-card-body"
          feel="select"
          onClick={() => openSheet({ kind: 'player', person })}
        >
          {body}
        </PlainButton>
      ) : (
        <div className="fm-card-body">{body}</div>
      )}
      {bubble && (
        <p key={bubble.n} role="status" className="fm-bubble">
          {bubble.text}
        </p>
      )}
    </div>
  )
}

/** A ring in the side's colour, which shows the time left in the turn. It is full between turns, so that it runs down from there. */
const TurnRing = ({ share }: { share: number }) => (
  <svg viewBox="0 0 48 48" className="fm-ring" aria-hidden="true">
    <circle cx="24" cy="24" r="22" opacity={0.3} />
    <circle cx="24" cy="24" r="22" pathLength="1" strokeDasharray="1" strokeDashoffset={1 - share} className="keeps-time" />
  </svg>
)
