import { RotateCcw } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { useIsBlocked } from '#/people/blocked'
import type { Person } from '#/people/person'
import { closePersonSheet } from '#/people/personSheetStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { useNavigate } from '#/ui/navigation/useNavigate'
import type { EndButton, EndChoices } from '../end/EndButtons'
import { seekPath } from '../gamePaths'
import type { AnyGameId } from '../games'
import { enterMatch } from '../hub/hubRoutes'
import type { GameMatch } from '../match/gameMatch'
import { INVITE_ERROR } from '../rooms/inviteCalls'
import { createRematch, REMATCH_MS } from './rematch'
import './lobby.css'

interface RematchOptions {
  game: AnyGameId
  /** The match that has ended. */
  match: number | null
  /** The result of `playedWith`. Empty if nobody can be asked. */
  others: readonly Person[]
  /** Each match of a cup is against a new opponent. */
  cup?: string | number | null
  saveMatchKind?: () => Promise<string | null>
  isDaily?: boolean
  toTable?: (tableId: number) => unknown
  /** Searches for another opponent. Default: in the game's lobby. */
  findOpponent?: () => void
}

/** `extra`: another opponent, if the main button is for the same players. */
export type Rematch = Pick<EndChoices, 'main' | 'extra' | 'note'>

/** "Play again" for the end of every match: with the same players while they are available, otherwise with others. */
export function useRematch({ game, match, others: all, cup = null, findOpponent, ...setup }: RematchOptions): Rematch {
  const t = useT()
  const navigate = useNavigate()
  const isBlocked = useIsBlocked()
  const others = all.filter(({ id }) => !isBlocked(id))
  const openRematch = useEffectEvent((begun: GameMatch) => {
    haptic('match')
    // It would stay open over the next match, whose path is the same.
    closePersonSheet()
    return enterMatch(begun, (path) => navigate(path, { replace: true }))
  })
  const [rematch] = useState(() => createRematch({ game, match, others, ...setup, openMatch: (begun) => openRematch(begun) }))
  const { step, askedBy, invited, refused, failed, uncalled } = useStore(rematch.store)
  const isPossible = match !== null && others.length > 0 && cup === null
  useEffect(() => (isPossible ? rematch.watchForRematch() : undefined), [isPossible, rematch])

  const rematchButton = (label: string, run: () => void, rest: Partial<EndButton> = {}): EndButton => ({
    label,
    icon: <RotateCcw size={19} />,
    onClick: () => {
      haptic('medium')
      run()
    },
    ...rest,
  })
  const findOtherOpponent = findOpponent ?? (() => navigate(seekPath(game, cup), { replace: true }))
  if (!isPossible) return { main: rematchButton(t('lobby.again'), findOtherOpponent) }

  const other = askedBy ?? others[0]!
  const names = { name: other.name }
  const cancelAndFindOther = () => {
    rematch.cancelRematch()
    findOtherOpponent()
  }
  const fresh = rematchButton(t('lobby.again.fresh'), cancelAndFindOther, { icon: undefined })
  const face = <PersonAvatar person={other} size={28} />
  if (step === 'over') {
    const silence = t(invited ? 'lobby.again.unanswered' : 'lobby.again.gone', names)
    return { main: { ...fresh, icon: <RotateCcw size={19} /> }, note: refused ? t(INVITE_ERROR[refused]) : silence }
  }
  if (step === 'waiting' || step === 'begun') {
    const icon = (
      <>
        {face}
        <span className="lobby-drain" style={{ animationDuration: `${REMATCH_MS}ms` }} />
      </>
    )
    const isUnheard = uncalled && others.length > 1
    const note = refused === 'cooldown' ? t('lobby.again.uninvited', names) : isUnheard ? t('lobby.again.uncalled') : null
    return { main: rematchButton(t('lobby.again.waiting'), () => {}, { icon, disabled: true }), extra: fresh, note }
  }
  if (step === 'asked')
    return {
      main: rematchButton(t('lobby.again'), rematch.requestRematch, { icon: face }),
      extra: fresh,
      note: t('lobby.again.asks', names),
    }
  return { main: rematchButton(t('lobby.again'), rematch.requestRematch), extra: fresh, note: failed ? t('lobby.again.failed') : null }
}
