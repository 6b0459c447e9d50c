import { useState } from 'react'
import { serverMsUntil } from '#/core/clock/serverClock'
import { clamp } from '#/lib/clamp'
import { AUTOPLAY_TURN_S, BOT_TURN_S } from '../bot/playBots'
import { isMyTurn, type LudoTable } from './ludoTable'

const MAX_S = 120

/** Total length of this turn in seconds, measured again when a turn starts. */
export function useTurnSeconds(table: LudoTable, turnKey: string): number {
  const { deadlineAt, autoplay } = table
  const clock = `${turnKey} ${deadlineAt === null}`
  const secondsLeft = () => clamp(Math.round(serverMsUntil(deadlineAt) / 1000), 1, MAX_S)
  const [turn, setTurn] = useState(() => ({ clock, seconds: secondsLeft() }))
  if (turn.clock !== clock) setTurn({ clock, seconds: secondsLeft() })
  if (deadlineAt !== null) return turn.seconds
  return autoplay && isMyTurn(table) ? AUTOPLAY_TURN_S : BOT_TURN_S
}
