import { BookOpen, Dices, GraduationCap, Hash, Trophy, UserPlus } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { GAME_NAME_KEYS } from '#/games/platform/gameCatalogue'
import { GameArt } from '#/games/platform/hub/GameArt'
import { useLobbyDock } from '#/games/platform/lobby/LobbyDock'
import type { GameLobby } from '#/games/platform/lobby/lobby'
import { GameHeaderCard } from '#/games/platform/reviews/GameHeaderCard'
import { Button } from '#/ui/kit/buttons/Button'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { Card } from '#/ui/kit/Card'
import { Screen } from '#/ui/kit/screens/Screen'

interface YahtzeeHomePanelProps {
  lobby: GameLobby
  /** The best practice game on this phone. */
  best: number | null
  onPractice: () => void
  onRules: () => void
}

const RULES = ['yz.home.rule1', 'yz.home.rule2', 'yz.home.rule3'] as const

export function YahtzeeHomePanel({ lobby, best, onPractice, onRules }: YahtzeeHomePanelProps) {
  const t = useT()
  const num = useNum()
  return (
    <Screen
      title={t(GAME_NAME_KEYS.yahtzee)}
      hint={<GameHeaderCard game="yahtzee" />}
      action={<HeaderButton round label={t('yz.home.rules')} icon={<BookOpen size={20} />} onClick={onRules} />}
      footer={useLobbyDock(lobby)}
      className="gap-4"
    >
      <Card className="overflow-hidden rounded-[26px]">
        <GameArt game="yahtzee" className="aspect-[16/9] max-h-[46dvh] rounded-none" />
        <div className="px-4 pt-3 pb-4">
          <h2 className="h1">{t('yz.home.tagline')}</h2>
          <p className="mt-0.5 text-ink-muted">{t('yz.sameWhy')}</p>
          <Button variant="primary" size="lg" block className="mt-4" icon={<Dices size={20} />} onClick={lobby.search}>
            {t('yz.home.play')}
          </Button>
          <div className="mt-2.5 flex gap-2.5">
            <Button className="min-w-0 flex-1 px-2" icon={<UserPlus size={18} />} onClick={() => void lobby.openTable()}>
              {t('yz.home.friend')}
            </Button>
            <Button className="min-w-0 flex-1 px-2" icon={<GraduationCap size={18} />} onClick={onPractice}>
              {t('yz.home.practice')}
            </Button>
          </div>
          <Button variant="ghost" block className="mt-1" icon={<Hash size={18} />} onClick={lobby.enterCode}>
            {t('lobby.code.title')}
          </Button>
        </div>
      </Card>
      <Card className="flex items-center gap-3 px-4 py-3">
        <Trophy aria-hidden="true" size={20} className="text-gold" />
        <span className="flex-1">{t('yz.home.best')}</span>
        <b className="h1 tabular-nums">{best === null ? '–' : num(best)}</b>
      </Card>
      <ol className="flex flex-col gap-3 px-1">
        {RULES.map((rule, k) => (
          <li key={rule} className="flex gap-3">
            <b className="small grid size-7 shrink-0 place-items-center rounded-full bg-brand-soft text-brand">{num(k + 1)}</b>
            <p className="flex-1 pt-0.5 text-ink-muted">{t(rule)}</p>
          </li>
        ))}
      </ol>
    </Screen>
  )
}
