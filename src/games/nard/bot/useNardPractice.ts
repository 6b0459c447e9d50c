import { useEffect, useState } from 'react'
import { useNardView } from '../table/useNardView'
import type { NardLevel } from './nardBot'
import { startNardPractice } from './nardPractice'

/** Runs a match against the bot while its screen is open. */
export function useNardPractice(level: NardLevel, target: number) {
  const [{ table, act, leave }] = useState(() => startNardPractice(level, target))
  useEffect(() => leave, [leave])
  return { view: useNardView(table, true), act }
}
