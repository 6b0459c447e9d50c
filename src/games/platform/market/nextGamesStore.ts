import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { currentVisit, hasSession } from '#/core/net/tokens'
import { forgetWithOwner } from '#/lib/keptStore'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import type { Bilingual } from '#/ui/i18n/locale'

/** A game that is still to come, on which people vote and into which they put coins. */
export interface NextGame {
  id: number
  /** `next`: it is being built; `listed`: it may be voted for. */
  state: 'next' | 'listed' | 'idea' | 'done'
  title: Bilingual
  votes: number
  coins: number
  mine: { voted: boolean; coins: number }
  /** Its picture's name, and the sign and colour that stand in for one. */
  slug: string | null
  art: string | null
  tint: string | null
}

interface NextGames {
  rows: NextGame[]
  /** The first answer has come, or failed to. */
  loaded: boolean
  failed: boolean
  sync: () => Promise<boolean>
}

const STATES = ['next', 'listed', 'done'] as const

function readNextGame(value: object): NextGame {
  const game = fieldsOf(value)
  const title = fieldsOf(game.title)
  const mine = fieldsOf(game.mine)
  const fa = textOf(title.fa) ?? textOf(title.en) ?? ''
  return {
    id: numberOf(game.id) ?? 0,
    state: STATES.find((state) => state === game.state) ?? 'idea',
    title: { fa, en: textOf(title.en) ?? fa },
    votes: numberOf(game.votes) ?? 0,
    coins: numberOf(game.coins) ?? 0,
    mine: { voted: mine.voted === true, coins: numberOf(mine.coins) ?? 0 },
    slug: textOf(game.slug),
    art: textOf(game.art),
    tint: textOf(game.tint),
  }
}

export const useNextGamesStore = create<NextGames>()((set) => ({
  rows: [],
  loaded: false,
  failed: false,
  sync: async () => {
    if (!hasSession()) return false
    const visit = currentVisit()
    try {
      const rows = listOf<object>(fieldsOf(await apiRequest('/games/next')).data, 'object')
      if (!rows) throw new Error('the reply holds no list')
      if (visit !== currentVisit()) return false
      set({ rows: rows.map(readNextGame), loaded: true, failed: false })
      return true
    } catch {
      if (visit === currentVisit()) set({ loaded: true, failed: true })
      return false
    }
  },
}))
forgetWithOwner(useNextGamesStore)

/** What the hub shows of them: what is being built, then what people want most. */
export const firstNextGames = (rows: readonly NextGame[]): NextGame[] =>
  [
    ...rows.filter(({ state }) => state === 'next'),
    ...rows.filter(({ state }) => state === 'listed').sort((a, b) => b.coins - a.coins || b.votes - a.votes),
  ].slice(0, 4)
