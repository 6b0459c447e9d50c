/*
 * Shows the way into a cup until there is an entry, and then the user's score, matches and result.
 * The card doesn't switch by itself after a successful entry: it follows the `entry` prop, so the
 * caller has to pass the new one. Once entered, the entry's state decides between the play button
 * and an outcome, and a held prize adds the way to appeal.
 */
import { Gem, Hourglass, ShieldQuestion, Trophy } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { type CupStatus, entryScore } from '#/core/rules/cups'
import { playSfx } from '#/core/sound/sfx'
import { cupPlayPath, gamePagePath } from '#/games/platform/gamePaths'
import { gameOf } from '#/games/platform/games'
import { MINUTE } from '#/lib/time'
import { PayButton } from '#/rewards/PayButton'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { StatRow } from '#/ui/kit/lists/StatRow'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { useNavigate } from '#/ui/navigation/useNavigate'
import type { CupRefusal } from '../competitionApi'
import { CupAppealSheet } from './CupAppealSheet'
import { CupPips } from './CupPips'
import { type Cup, type CupEntry, cupMatchesLeft } from './cup'
import { joinCup } from './cupActions'
import { cupOutcome } from './cupOutcome'
import { useCupStore } from './cupStore'

interface CupEntryCardProps {
  cup: Cup
  now: number
  status: CupStatus
  entry: CupEntry | undefined
  /** The user's rank; 0 without one. */
  rank: number
}

/**
 * The type demands a text for every refusal except 'short' and 'left', which show no message here.
 * A new reason in `CupRefusal` therefore fails to compile until it has one. The keys below the
 * spread win over equal ones in `FAILURE_TEXTS`.
 */
const REFUSALS: Record<Exclude<CupRefusal, 'short' | 'left'>, TextKey> = {
  ...FAILURE_TEXTS,
  device: 'cup.refused.device',
  closed: 'cup.refused.closed',
  offline: 'cup.refused.offline',
  unsure: 'cup.refused.other',
}

/** The user's part in a cup: the button to enter, or the results so far. */
export const CupEntryCard = ({ entry, ...rest }: CupEntryCardProps) => (
  <Card className="flex flex-col gap-4 p-4">{entry ? <Entered entry={entry} {...rest} /> : <WayIn {...rest} />}</Card>
)

function WayIn({ cup, status }: Pick<CupEntryCardProps, 'cup' | 'status'>) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const [entering, setEntering] = useState(false)
  const [refusal, setRefusal] = useState<keyof typeof REFUSALS | null>(null)

  // Clears the old message first, so that a repeated attempt doesn't run under the previous
  // refusal. 'short' and 'left' still give the error haptic but leave the card without a message.
  async function handleEnter(): Promise<void> {
    setRefusal(null)
    setEntering(true)
    const outcome = await joinCup(cup, t('cup.ledger'))
    setEntering(false)
    haptic(outcome.ok ? 'success' : 'error')
    if (outcome.ok) playSfx('unlock')
    else if (outcome.why !== 'short' && outcome.why !== 'left') setRefusal(outcome.why)
  }
  // Only 'open' lets the user pay. 'upcoming' gets its own label, and all the remaining statuses
  // share the one for being late.
  const isOpen = status === 'open'
  return (
    <>
      <div>
        <div className="flex items-baseline justify-between gap-3">
          <h2 className="h2">{t('cup.enter.head')}</h2>
          <span className="small inline-flex shrink-0 items-center gap-1 text-ink-muted">
            {t('cup.enter.fee')}
            <b className="ms-1 inline-flex items-center gap-1 text-ink tabular-nums">
              <CurrencySum currency="coin" value={cup.entryCoins} size={17} after />
            </b>
          </span>
        </div>
        <p className="small mt-1 text-ink-muted">{t('cup.enter.sub', { m: num(cup.maxMatches), n: num(cup.counted) })}</p>
        <p className="small mt-1 text-ink-muted">{t('cup.enter.note')}</p>
      </div>
      <PayButton
        buys="entry"
        block
        variant="primary"
        size="lg"
        disabled={!isOpen}
        loading={entering}
        trailing={<CurrencySum currency="coin" value={cup.entryCoins} size={17} after />}
        // For a game that this version lacks, the game's page offers the update.
        onClick={() => (gameOf(cup.game) ? handleEnter() : navigate(gamePagePath(cup.game)))}
      >
        {t(isOpen ? 'cup.enter' : status === 'upcoming' ? 'cup.enter.closed' : 'cup.enter.late')}
      </PayButton>
      {refusal && (
        <p role="alert" className="small -mt-1 text-center text-danger">
          {t(REFUSALS[refusal])}
        </p>
      )}
    </>
  )
}

/** A match that begins in the cup's last minutes may end too late to count. */
const LAST_MINUTES_MS = 15 * MINUTE

/**
 * The rank falls back to the entry's own rank only after at least one match. With `rank` 0, no
 * matches and `entry.rank` 1, the place is 0 and a dash is shown.
 */
function Entered({ cup, now, status, entry, rank }: CupEntryCardProps & { entry: CupEntry }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const played = entry.matches.length
  // The server's standings may end above the user.
  const place = rank || (played && entry.rank)
  // Can reach 0 before `maxMatches` have been played, so it isn't the same as `maxMatches` less
  // `played`.
  const matchesLeft = cupMatchesLeft(cup, entry)
  const canPlay = status === 'open' && matchesLeft > 0
  // Tells the two ways of having no matches left apart. With a maximum of 8, none left after 5
  // means a full score, while none left after 8 means that all were used.
  const hasFullScore = !matchesLeft && played < cup.maxMatches
  // The note on equal scores comes first. The one on the end needs a match that can still be
  // played and less than 15 minutes: it shows at 14 minutes, but not at exactly 15.
  const note = hasFullScore ? 'cup.rule.equal' : canPlay && cup.endsAt - now < LAST_MINUTES_MS ? 'cup.rule.end' : null
  // The clock reaches the end a little before the server reports it.
  const isOver = status === 'judging' || status === 'done'
  // Only an active entry is changed, so that the play button gives way to the waiting message at
  // once. States such as 'paid' or 'held' stay as they are.
  const state = entry.state === 'active' && isOver ? 'judging' : entry.state
  return (
    <>
      <StatRow
        stats={[
          { label: t('cup.mine.score'), value: num(entryScore(entry, cup)) },
          { label: t('cup.mine.rank'), value: place ? num(place) : '—' },
          { label: t('cup.mine.played'), value: <span dir="ltr">{`${num(played)}/${num(cup.maxMatches)}`}</span> },
        ]}
      />
      {played > 0 && <CupPips cup={cup} entry={entry} />}
      {state === 'active' ? (
        <>
          <Button
            block
            variant="primary"
            size="lg"
            disabled={!canPlay}
            onClick={() => {
              haptic('medium')
              navigate(cupPlayPath(cup))
            }}
          >
            {matchesLeft ? t('cup.mine.play', { n: num(matchesLeft) }) : t(hasFullScore ? 'cup.mine.full' : 'cup.mine.done')}
          </Button>
          {note && <p className="small -mt-1 text-balance text-center text-ink-muted">{t(note)}</p>}
        </>
      ) : (
        <Outcome cup={cup} entry={{ ...entry, state }} />
      )}
    </>
  )
}

/**
 * `Entered` never passes 'active' on to `Outcome`, but the lookup by `entry.state` needs a key for
 * each state to type-check.
 */
const OUTCOMES = {
  active: { tone: 'info', Icon: Hourglass },
  judging: { tone: 'info', Icon: Hourglass },
  paid: { tone: 'gold', Icon: Gem },
  held: { tone: 'warning', Icon: ShieldQuestion },
  closed: { tone: 'neutral', Icon: Trophy },
} as const

/** The final result. */
function Outcome({ cup, entry }: { cup: Cup; entry: CupEntry }) {
  const t = useT()
  const num = useNum()
  const { tone, Icon } = OUTCOMES[entry.state]
  return (
    <>
      <p className="flex items-center gap-3 text-pretty font-medium">
        <IconTile tone={tone}>
          <Icon size={20} />
        </IconTile>
        <span className="min-w-0 flex-1">{cupOutcome(cup, entry, t, num)}</span>
      </p>
      {entry.state === 'held' && <HeldPrize cupId={cup.id} />}
    </>
  )
}

function HeldPrize({ cupId }: { cupId: string }) {
  const t = useT()
  const navigate = useNavigate()
  // Tests for the key and not its value, so whatever is stored under the cup's id counts as an
  // appeal. Reading it through a selector turns the button into the link to support as soon as the
  // store has the id.
  const appealed = useCupStore((store) => cupId in store.appealed)
  const [writing, setWriting] = useState(false)
  return (
    <>
      <p className="small text-ink-muted">{t('cup.mine.heldSub')}</p>
      <Button block onClick={() => (appealed ? navigate('/settings/support') : setWriting(true))}>
        {t(appealed ? 'cup.appeal.sent' : 'cup.appeal')}
      </Button>
      <CupAppealSheet cupId={cupId} open={writing} onClose={() => setWriting(false)} />
    </>
  )
}
