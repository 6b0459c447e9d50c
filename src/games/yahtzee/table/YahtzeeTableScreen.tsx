import { ArrowLeft, GraduationCap } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { useList, useNum, useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { preloadGameSounds } from '#/core/sound/preloadGameSounds'
import { playSfx } from '#/core/sound/sfx'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { Button } from '#/ui/kit/buttons/Button'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { cn } from '#/ui/kit/cn'
import { useBackClose } from '#/ui/navigation/backStack'
import { LeaveSheet } from '../../platform/end/LeaveSheet'
import { PlayerSheet } from '../../platform/reactions/PlayerSheet'
import { SeatFace } from '../../platform/reactions/SeatFace'
import { useSeatReactions } from '../../platform/reactions/useSeatReactions'
import { warmUpAdvice } from '../advice/warmUpAdvice'
import { boxOdds, yahtzeeAdvice } from '../advice/yahtzeeAdvice'
import { isYahtzee, scorePreview, type YahtzeeBox, type YahtzeeCard } from '../rules/yahtzeeScore'
import { NO_HOLDS, ROUNDS, THROWS } from '../rules/yahtzeeSeat'
import { useBoxHint } from './useBoxHint'
import { YahtzeeRivalStrip } from './YahtzeeRivalStrip'
import { YahtzeeScoreSheet } from './YahtzeeScoreSheet'
import { YahtzeeTray } from './YahtzeeTray'
import { YahtzeeTurnClock } from './YahtzeeTurnClock'
import { useYahtzeeView, type YahtzeeTable } from './yahtzeeTable'
import '../../platform/table.css'
import './yahtzee.css'

/** How long the dice are in the air, in ms. */
const ROLL_MS = 720

interface YahtzeeTableScreenProps {
  table: YahtzeeTable
  onExit: () => void
  /** Whether the coach helps from the start. */
  coach?: boolean
}

/** The screen of a yahtzee game, for every kind of table. */
export function YahtzeeTableScreen({ table, onExit, coach = false }: YahtzeeTableScreenProps) {
  const t = useT()
  const num = useNum()
  const list = useList()
  const view = useYahtzeeView(table)
  const { me, opponent, busy, kind, watching } = view
  const { round, rolls } = me
  const { nearFlights, opponentFlights, sendReaction } = useSeatReactions(view.matchId, me.person?.id)
  const [held, setHeld] = useState<readonly boolean[]>(me.held)
  const [at, setAt] = useState(`${round} ${rolls}`)
  const [turns, setTurns] = useState<readonly number[]>([0, 0, 0, 0, 0])
  const [shaking, setShaking] = useState(false)
  /** The user's card before the throw. It is shown until the dice have landed, so that it doesn't reveal them. */
  const [before, setBefore] = useState<typeof me | null>(null)
  /** The card with a box that is already filled here, while the request to the server is still running. */
  const [written, setWritten] = useState<YahtzeeCard | null>(null)
  const [yahtzees, setYahtzees] = useState(0)
  const [coached, setCoached] = useState(coach)
  const boxHint = useBoxHint()
  const [leaving, setLeaving] = useState(false)
  /** The box whose rule is shown, because it would score nothing now. */
  const [explained, setExplained] = useState<YahtzeeBox | null>(null)
  const [player, setPlayer] = useState<Person | null>(null)
  const tray = useRef<HTMLDivElement>(null)
  const landing = useRef<ReturnType<typeof setTimeout>>(undefined)
  const myself = useMePerson()
  /** The player at the bottom. */
  const near = watching ? me.person : myself

  if (at !== `${round} ${rolls}`) {
    setAt(`${round} ${rolls}`)
    setExplained(null)
    setHeld(rolls ? me.held : NO_HOLDS)
  }

  const playing = view.state === 'playing' && !watching
  const rolling = before !== null
  const throwsLeft = round < ROUNDS ? THROWS - rolls : 0
  /** The user's card is full, and the opponent is still playing. */
  const waitsFor = playing && round >= ROUNDS ? opponent?.person : null
  /** A full card counts even if the user leaves. Only before that do they give something up. */
  const asksToLeave = playing && round < ROUNDS
  const isCut = useReachability((line) => line.isUnreachable) && view.live
  const mayThrow = playing && !busy && !rolling && round < ROUNDS && throwsLeft > 0 && (rolls === 0 || held.includes(false))

  const { card, dice, rolls: seenRolls } = before ?? me
  const left = THROWS - seenRolls
  // Both calculate the rest of the round, which is only worth doing for new dice.
  const advice = coached && dice && playing ? yahtzeeAdvice(card, dice, left) : null
  const odds = dice && left > 0 && playing ? boxOdds(card, dice, left) : null

  useEffect(() => {
    preloadGameSounds()
    void warmUpAdvice()
    return () => clearTimeout(landing.current)
  }, [])
  useBackClose(true, () => (asksToLeave ? setLeaving(true) : onExit()))

  async function throwDice(): Promise<void> {
    if (!mayThrow) return
    haptic('medium')
    playSfx('dice-shake')
    const holds = rolls ? held : NO_HOLDS
    setBefore(me)
    setShaking(true)
    const thrown = await table.roll(holds)
    setShaking(false)
    if (!thrown) {
      setBefore(null)
      haptic('error')
      return
    }
    playSfx('dice-roll')
    setTurns((all) => all.map((turn, die) => (holds[die] ? turn : turn + 1)))
    landing.current = setTimeout(showLandedDice, ROLL_MS, thrown)
  }

  function showLandedDice(thrown: readonly number[]): void {
    setBefore(null)
    playSfx('dice-land')
    haptic('light')
    if (!isYahtzee(thrown)) return
    setYahtzees((count) => count + 1)
    playSfx('win')
    haptic('success')
    celebrate('stars', { at: tray.current })
  }

  function toggleHold(die: number): void {
    if (!playing || !rolls || !throwsLeft || busy || rolling) return
    haptic('select')
    setHeld(held.with(die, !held[die]))
  }

  async function fillBox(box: YahtzeeBox): Promise<void> {
    if (!playing || busy || rolling) return
    const points = scorePreview(me.card, me.dice, box)
    if (points === null) return
    if (!points && throwsLeft > 0 && explained !== box) return setExplained(box)
    haptic(points ? 'success' : 'light')
    playSfx(points ? 'coin' : 'tap')
    setWritten({ ...me.card, [box]: points })
    if (!(await table.score(box))) haptic('error')
    setWritten(null)
  }

  async function leaveTable(): Promise<void> {
    // If the server can't be told, it notices by itself. The user doesn't have to wait for that.
    if (!view.live || !(await table.leave())) onExit()
  }

  // Spectators see two cards, and the match is as far as the one that is ahead.
  const roundNow = watching ? Math.max(round, opponent?.round ?? 0) : round
  const leaveKey = kind === 'practice' ? 'yz.practice.leave' : 'yz.leave.title'
  return (
    <div data-yz-board className="yz-screen">
      <header className="flex shrink-0 items-center gap-2 px-3 py-1.5">
        <HeaderButton
          round
          label={t('yz.leave.yes')}
          icon={<ArrowLeft size={20} className="mirror" />}
          onClick={() => (asksToLeave ? setLeaving(true) : onExit())}
        />
        <div className="min-w-0 flex-1 text-center">
          <h1 className="h3 truncate">{t('yz.round', { n: num(Math.min(roundNow + 1, ROUNDS)), of: num(ROUNDS) })}</h1>
          {opponent && <p className="tiny">{t('yz.same')}</p>}
        </div>
        {opponent ? (
          <YahtzeeTurnClock endsAt={playing ? me.endsAt : null} />
        ) : (
          <HeaderButton
            round
            label={t('yz.coach')}
            aria-pressed={coached}
            icon={<GraduationCap size={20} />}
            className={cn(coached && 'text-gold')}
            onClick={() => setCoached(!coached)}
          />
        )}
      </header>
      {opponent && (
        <YahtzeeRivalStrip
          rival={opponent}
          me={me}
          shown={view.shown}
          myFace={{ src: near?.photos[0], fallback: near?.fallback }}
          flights={opponentFlights}
          onOpen={setPlayer}
        />
      )}
      <main className="yz-body">
        {!opponent && coached && <p className="yz-coach">{t('yz.coachOn')}</p>}
        <YahtzeeScoreSheet
          card={written ?? card}
          log={me.log}
          dice={written ? null : dice}
          live={playing && !rolling}
          odds={written ? null : odds}
          advice={advice}
          theirs={opponent?.card}
          onPick={fillBox}
        />
      </main>
      <footer className="yz-foot">
        <div className="yz-line table-lip">
          {view.live && (
            <SeatFace flights={nearFlights} onSend={playing ? sendReaction : undefined}>
              <PersonAvatar person={near ?? {}} size={40} eager />
            </SeatFace>
          )}
          <p className="small line-clamp-2 min-w-0 flex-1">
            {isCut
              ? t('yz.cutOff')
              : watching
                ? t('yz.watching', { name: me.person ? me.person.name : '' })
                : waitsFor
                  ? `${waitsFor.name} · ${t('yz.rival.rolling')}`
                  : explained
                    ? `${boxHint(explained)} ${t('yz.zero')}`
                    : t(rolls === 0 ? 'yz.flickHint' : throwsLeft > 0 ? 'yz.holdHint' : 'yz.pick')}
          </p>
          <p className="small flex shrink-0 items-baseline gap-1.5">
            {t('yz.total')}
            <b className="h2 leading-5 tabular-nums">{num(me.total)}</b>
          </p>
        </div>
        <p role="status" className="sr-only">
          {!rolling && me.dice && <span key={rolls}>{list(me.dice.map(num))}</span>}
        </p>
        {!watching && (
          <>
            <YahtzeeTray
              ref={tray}
              dice={me.dice}
              held={rolls ? held : NO_HOLDS}
              suggested={advice && !advice.box && !rolling ? advice.held : null}
              turns={turns}
              shaking={shaking}
              rolling={rolling && !shaking}
              yahtzees={yahtzees}
              onHold={toggleHold}
              onThrow={throwDice}
            />
            <Button
              data-yz-roll
              variant="primary"
              size="lg"
              block
              // Keeps the focus while the dice are in the air.
              disabled={!mayThrow && !rolling && !busy}
              loading={shaking}
              className="yz-throw"
              trailing={<ThrowsLeft n={throwsLeft} />}
              onClick={throwDice}
            >
              {t(rolls === 0 ? 'yz.rollFirst' : throwsLeft > 0 ? 'yz.roll' : 'yz.pick')}
            </Button>
          </>
        )}
      </footer>
      <LeaveSheet
        open={leaving && asksToLeave}
        title={t(leaveKey)}
        text={view.live ? t('yz.leave.body') : undefined}
        stay={t('yz.leave.no')}
        ways={[{ label: t('yz.leave.yes'), loses: view.live, onClick: leaveTable }]}
        onClose={() => setLeaving(false)}
      />
      <PlayerSheet person={player} onClose={() => setPlayer(null)} />
    </div>
  )
}

/** One light for each remaining throw. */
function ThrowsLeft({ n }: { n: number }) {
  const t = useT()
  const num = useNum()
  return (
    <span role="img" aria-label={t('yz.rollsLeft', { n: num(n) })} className="flex gap-1">
      {Array.from({ length: THROWS }, (_, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the throw
        <i key={k} className={cn('size-2 rounded-full bg-current', k >= n && 'opacity-30')} />
      ))}
    </span>
  )
}
