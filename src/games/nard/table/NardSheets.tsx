/*
 * Holds the sheets that ask the user something during a match: answering a double, leaving, and
 * changing settings. They decide nothing themselves; answers go back through callbacks, and
 * `NardScreen` or the match state determines which one is open.
 */
import { Percent } from 'lucide-react'
import { useSecondsUntil } from '#/core/clock/useNow'
import { useDigits, useLocale, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { LeaveSheet } from '#/games/platform/end/LeaveSheet'
import { GameSettingsSheet } from '#/games/platform/hub/GameSettingsSheet'
import { PrizeArt } from '#/rewards/celebrations/PrizeArt'
import { Button } from '#/ui/kit/buttons/Button'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { otherNardSide } from '../rules/nardBoard'
import { canDouble } from '../rules/nardMatch'
import type { NardView } from './useNardView'

/** The opponent has offered a double. The user accepts it or gives up the game. */
export function NardOfferSheet({ view, onTake, onDrop }: { view: NardView; onTake: () => void; onDrop: () => void }) {
  const t = useT()
  const digits = useDigits()
  const locale = useLocale()
  const { state, me, watching, seats, busy } = view
  const opponent = otherNardSide(me)
  const { name } = seats[opponent]
  const title = t('nard.double.offer', { name })
  // During the offer the cube still has its old value, so the doubled one is worked out here. A
  // cube at 2 shows 4, and the text gets 4 as `n` and 2 as `m`.
  const value = state.cube.value * 2
  const [now, doubled] = [digits(state.cube.value), digits(value)]
  // Opens only for the player who has to answer, not for the one who offered or for spectators.
  // The sheet is locked and `onClose` does nothing, so it goes away when the state leaves the
  // `cube` phase.
  const open = !watching && state.phase === 'cube' && state.offer === opponent
  // While the sheet is closed there is no deadline to count down to.
  const seconds = useSecondsUntil(open ? view.deadline : null)
  // Tests the position after accepting: the user owns the cube at its new value and is about to
  // roll. If `canDouble` refuses even then, the text for a last double is used.
  const mayDoubleNext = canDouble({ ...state, phase: 'roll', turn: me, cube: { value, owner: me } }, me)
  return (
    <Sheet
      open={open}
      onClose={() => {}}
      locked
      title={title}
      header={
        <PrizeArt tone="gold">
          <b className="nard-cube -rotate-9 size-29.5 text-[54px]">{doubled}</b>
        </PrizeArt>
      }
      footer={
        <div className="flex gap-2.5">
          <Button variant="gold" size="lg" className="min-w-0 flex-1" disabled={busy} onClick={onTake}>
            {t('nard.take')}
          </Button>
          <Button size="lg" className="h3 shrink-0 px-4" disabled={busy} onClick={onDrop}>
            {t('nard.drop')}
          </Button>
        </div>
      }
    >
      <h2 className="h1 text-center">{title}</h2>
      <p className="mt-2 text-balance text-center text-ink-muted">
        {t(mayDoubleNext ? 'nard.double.body' : 'nard.double.last', { n: doubled, m: now, name })}
      </p>
      {view.deadline !== null && (
        <p role="timer" dir="ltr" className="h2 mt-3 text-center tabular-nums">
          {timerText(seconds, locale)}
        </p>
      )}
    </Sheet>
  )
}

interface NardLeaveSheetProps {
  open: boolean
  practice: boolean
  onClose: () => void
  onLeave: () => void
}

/**
 * Outside practice the way out is marked as losing, matching the resignation that `NardScreen`
 * sends in `onLeave`.
 */
export function NardLeaveSheet({ open, practice, onClose, onLeave }: NardLeaveSheetProps) {
  const t = useT()
  return (
    <LeaveSheet
      open={open}
      onClose={onClose}
      title={t('nard.leave.title')}
      text={t(practice ? 'nard.leave.practice' : 'nard.leave.body')}
      stay={t('nard.leave.no')}
      ways={[{ label: t('nard.leave.yes'), loses: !practice, onClick: async () => onLeave() }]}
    />
  )
}

interface NardSettingsSheetProps {
  open: boolean
  /** Whether single checkers show how likely they are to be hit. */
  risk: boolean
  onRisk: (on: boolean) => void
  onClose: () => void
}

/**
 * The switch shows the `risk` it is given and keeps no copy. The caller has to store the change
 * and pass the new value back.
 */
export function NardSettingsSheet({ open, risk, onRisk, onClose }: NardSettingsSheetProps) {
  const t = useT()
  return (
    <GameSettingsSheet open={open} onClose={onClose} title={t('nard.settings')}>
      <ListRow icon={<Percent size={18} />} title={t('nard.risk')} hint={t('nard.risk.hint')} wrap checked={risk} onChange={onRisk} />
    </GameSettingsSheet>
  )
}
