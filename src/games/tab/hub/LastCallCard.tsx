import { X } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useCompetitions } from '#/competitions/competitionsStore'
import { periodKey } from '#/competitions/ranking/periods'
import { bandFor } from '#/competitions/ranking/prizes'
import { useServerNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { GAME_CATALOGUE } from '#/games/platform/gameCatalogue'
import { HOUR, MINUTE } from '#/lib/time'
import { ToyArt } from '#/rewards/ToyArt'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useLastCallStore } from './lastCallStore'
import { weekEndOf, winsToPrize } from './rankingLines'

const NEAR = 3
const LOOK = { '--banner': 'linear-gradient(115deg, #0b6fa8, #2457e6 55%, #6a3df0)', '--banner-glow': '#2a7cff' } as CSSProperties

/** Shown in the last hour of a week to users who are a few wins away from a prize. */
export function LastCallCard({ active, onPlay }: { active: boolean; onPlay: () => unknown }) {
  const t = useT()
  const num = useNum()
  const board = useCompetitions(({ rankings }) => rankings[`${GAME_CATALOGUE[0]!.id}:week`])
  const { said, mark } = useLastCallStore()
  const gap = board ? winsToPrize(board) : null
  const near = gap !== null && gap <= NEAR
  const now = useServerNow(active && near)
  const left = board ? weekEndOf(board, now) - now : 0
  const week = periodKey('week', now)
  if (!board || !near || left <= 0 || left > HOUR || said === week) return null

  const gems = bandFor(board.prize, board.prize.paidTo)?.diamonds ?? 0
  const handleAnswer = (play: boolean) => {
    haptic('select')
    mark(week)
    if (play) onPlay()
  }
  return (
    <section className="hub-banner mt-3" style={LOOK}>
      <ToyArt src="/toys/gem.webp" size={82} fallback={null} eager className="-ms-2 -mt-6" />
      <span className="min-w-0 flex-1">
        <b className="h3 block">{t('lastCall.title', { n: num(gap) })}</b>
        <span className="tiny block opacity-90">
          {t('lastCall.left', { n: num(Math.max(1, Math.ceil(left / MINUTE))) })}
          {gems > 0 && ` · ${t('rank.prize.d', { n: num(gems) })}`}
        </span>
      </span>
      <PlainButton
        className="h3 min-h-11 shrink-0 rounded-[15px] bg-white px-4 text-[#2447c9] transition-transform active:scale-95"
        onClick={() => handleAnswer(true)}
      >
        {t('lastCall.play')}
      </PlainButton>
      <PlainButton
        aria-label={t('common.close')}
        className="hit -end-2 -top-2.5 absolute! grid size-7 place-items-center rounded-full bg-surface-2 text-ink-muted ring-3 ring-bg"
        onClick={() => handleAnswer(false)}
      >
        <X aria-hidden="true" size={15} />
      </PlainButton>
    </section>
  )
}
