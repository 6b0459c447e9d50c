import { type CSSProperties, useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { isSampleId } from '#/core/net/request/sampleIds'
import { clamp } from '#/lib/clamp'
import type { Person } from '#/people/person'
import { Avatar } from '#/ui/identity/Avatar'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { StyledName } from '#/ui/identity/StyledName'
import { cn } from '#/ui/kit/cn'
import { PlayerButton } from '../../platform/reactions/PlayerButton'
import { SeatFace } from '../../platform/reactions/SeatFace'
import type { ReactionFlight } from '../../platform/reactions/useReactionOverlay'
import { roundsTotal } from '../rules/yahtzeeScore'
import { ROUNDS, type YahtzeePlayer, type YahtzeeRound } from '../rules/yahtzeeSeat'
import { BOX_KEYS, DieFace } from './YahtzeeIcons'

export interface Face {
  src?: string | null
  fallback?: string | null
}

interface YahtzeeRivalStripProps {
  rival: YahtzeePlayer
  me: YahtzeePlayer
  /** How many rounds both have completed. */
  shown: number
  myFace: Face
  flights: readonly ReactionFlight[]
  /** Opens what the user can do about a real opponent. */
  onOpen: (person: Person) => void
}

const REVEAL_MS = 3200
/** A lead of this many points fills the whole side. */
const FULL_LEAD = 60

/** The opponent's progress, and who leads after the rounds that both have completed. */
export function YahtzeeRivalStrip({ rival, me, shown, myFace, flights, onOpen }: YahtzeeRivalStripProps) {
  const t = useT()
  const num = useNum()
  const { person } = rival
  const name = person ? person.name : ''
  const mine = roundsTotal(me.log, shown)
  const theirs = rival.total
  const lead = clamp((mine - theirs) / FULL_LEAD, -0.75, 0.75)
  const status = rival.forfeit
    ? t('yz.rival.left')
    : rival.round >= ROUNDS
      ? t('yz.rival.done')
      : rival.round > me.round
        ? t('yz.rival.ahead', { n: num(rival.round + 1) })
        : t('yz.rival.rolling')
  return (
    <section className="relative z-10 mx-3 table-lip rounded-[18px] px-2.5 pt-1.5 pb-2">
      <div className="flex items-center gap-2.5">
        <SeatFace flights={flights}>
          <PersonAvatar person={rival.person ?? {}} size={40} eager />
        </SeatFace>
        <span className="min-w-0 flex-1">
          <StyledName gold={person?.gold} look={person?.style ?? undefined} className="h3 block w-fit max-w-full truncate">
            {name}
          </StyledName>
          <span className="tiny block truncate text-ink-muted">{status}</span>
        </span>
        {shown > 0 && (
          <span className="shrink-0 text-end">
            <span className="tiny block text-ink-muted">{t('yz.lead', { n: num(shown) })}</span>
            <span className="h2 flex items-center justify-end gap-1 leading-5 tabular-nums">
              <span className={cn(mine >= theirs ? 'text-brand' : 'text-ink-muted')}>{num(mine)}</span>
              <span className="text-ink-faint">:</span>
              <span className={cn(theirs > mine ? 'text-love' : 'text-ink-muted')}>{num(theirs)}</span>
            </span>
          </span>
        )}
      </div>
      <span aria-hidden="true" className="yz-tug">
        <i className="bg-brand" style={{ '--f': Math.max(0, lead) } as CSSProperties} />
        <i className="bg-love" style={{ '--f': Math.max(0, -lead) } as CSSProperties} />
      </span>
      {person && !isSampleId(person.id) && <PlayerButton name={name} className="rounded-[18px]" onClick={() => onOpen(person)} />}
      <Reveals rival={rival} me={me} shown={shown} myFace={myFace} />
    </section>
  )
}

/** After each round that both have completed, briefly shows what they have made of the same dice. */
function Reveals({ rival, me, shown, myFace }: Omit<YahtzeeRivalStripProps, 'flights' | 'onOpen'>) {
  const [seen, setSeen] = useState(shown)
  const [open, setOpen] = useState<{ mine: YahtzeeRound; theirs: YahtzeeRound } | null>(null)
  if (shown !== seen) {
    // News of the opponent may arrive before the user's own box has been confirmed.
    const [mine, theirs] = [me, rival].map(({ log }) => log.find(({ r }) => r === shown - 1))
    if (mine && theirs) {
      setSeen(shown)
      if (shown > seen) setOpen({ mine, theirs })
    }
  }
  useEffect(() => {
    if (!open) return
    haptic('light')
    const timer = setTimeout(() => setOpen(null), REVEAL_MS)
    return () => clearTimeout(timer)
  }, [open])
  return (
    open && (
      <RoundReveal
        key={open.mine.r}
        {...open}
        face={{ src: rival.person?.photos[0], fallback: rival.person?.fallback }}
        myFace={myFace}
        isMine={me.person === null}
      />
    )
  )
}

interface RoundRevealProps {
  mine: YahtzeeRound
  theirs: YahtzeeRound
  face: Face
  myFace: Face
  isMine: boolean
}

function RoundReveal({ mine, theirs, face, myFace, isMine }: RoundRevealProps) {
  const t = useT()
  return (
    <div role="status" className="yz-reveal">
      <h3 className="tiny mb-1 font-bold text-ink-muted">{t('yz.reveal')}</h3>
      <RevealLine round={mine} face={myFace} label={isMine ? t('yz.revealYou') : undefined} />
      <RevealLine round={theirs} face={face} />
    </div>
  )
}

function RevealLine({ round: { dice, box, pts, bonus }, face, label }: { round: YahtzeeRound; face: Face; label?: string }) {
  const t = useT()
  const num = useNum()
  return (
    <div className="flex h-7 items-center gap-2">
      <Avatar {...face} size={22} />
      {label && <span className="tiny">{label}</span>}
      <span dir="ltr" className="flex gap-0.5">
        {dice.map((face, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the die
          <DieFace key={k} n={face} size={14} />
        ))}
      </span>
      <span className="small min-w-0 flex-1 truncate text-end">{t(BOX_KEYS[box])}</span>
      <b className="h3 tabular-nums">{num(pts + bonus)}</b>
    </div>
  )
}
