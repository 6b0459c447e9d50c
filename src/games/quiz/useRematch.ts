import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { numberOf } from '#/lib/readFields'
import { onMatchReady } from '../platform/match/matchEvents'
import { sendGameInvite } from '../platform/rooms/inviteCalls'
import { useQuizStore } from './quizStore'

const PATIENCE_MS = 20_000
const HAND_OVER_MS = 600

export type RematchState = 'idle' | 'waiting' | 'accepted' | 'unanswered' | 'refused'

/** Asks the same opponent for another match, once, and begins it when they accept. */
export function useRematch(opponentId: number): [state: RematchState, ask: () => void] {
  const [state, setState] = useState<RematchState>('idle')
  useEffect(() => {
    if (state !== 'waiting') return
    const timer = setTimeout(setState, PATIENCE_MS, 'unanswered')
    const stop = onMatchReady((_, match) => {
      const opponent = match?.opponent?.user as { id?: unknown } | undefined
      if (match?.game !== 'quiz' || numberOf(opponent?.id) !== opponentId) return
      setState('accepted')
      haptic('match')
      setTimeout(() => {
        const { phase, adopt } = useQuizStore.getState()
        // Who has left meanwhile finds it among their running matches.
        if (phase === 'result') adopt(match)
      }, HAND_OVER_MS)
    })
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [state, opponentId])

  async function ask(): Promise<void> {
    haptic('medium')
    setState('waiting')
    const { ok } = await sendGameInvite(opponentId, 'quiz')
    if (!ok) setState('refused')
  }
  return [state, () => void ask()]
}
