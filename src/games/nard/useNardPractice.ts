import { useEffect, useState } from 'react'
import type { NardLevel } from './nardBot'
import { startNardPractice } from './nardPractice'
import { useNardView } from './useNardView'

/** Runs a match against the bot while its screen is open. */
export function useNardPractice(level: NardLevel, target: number) {
  const [{ table, act, leave }] = useState(() => startNardPractice(level, target))
  useEffect(() => leave, [leave])
  return { view: useNardView(table, true), act }
}
