/*
 * Shows the final score in a sheet and lets the user collect the reward. Claiming moves the sheet
 * from the gold button, through its loading state, to either the coins received or a text that
 * says why there are none. Closing the sheet and pressing the back button take the same path,
 * which requests the reward if that hasn't happened yet.
 */
import { Gift } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { EndToy } from '#/games/platform/end/EndHero'
import { PrizeArt } from '#/rewards/celebrations/PrizeArt'
import { TOY_ART } from '#/rewards/toys'
import { Rise } from '#/ui/kit/animation/Rise'
import { Button } from '#/ui/kit/buttons/Button'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useFootballStore } from '../footballStore'
import type { FootballState } from '../rules/footballState'
import { KitArt } from '../stage/KitArt'
import { claimPractice, type PracticeClaim } from './claimPractice'

interface PracticeEndProps {
  open: boolean
  score: FootballState['score']
  onBack: () => void
}

/** The result of the match against the built-in opponent, and the reward for the practice. */
export function PracticeEnd({ open, score: { a, b }, onBack }: PracticeEndProps) {
  const t = useT()
  const num = useNum()
  const [claiming, setClaiming] = useState(false)
  // Null until a claim has been answered. A refusal is stored too, so the gold button doesn't come
  // back after one.
  const [claimed, setClaimed] = useState<PracticeClaim | null>(null)
  const ball = useFootballStore(({ kit }) => kit.ball)
  // Picks the text as well as the art: 2–1 gives `win` with the trophy and confetti, while a draw
  // or a defeat shows the user's own ball.
  const outcome = a > b ? 'win' : a < b ? 'lose' : 'draw'

  /** The reward doesn't depend on the button. */
  function leavePractice() {
    // Skipped while a claim is running or answered, so leaving doesn't send another. The result
    // isn't awaited, because the sheet is about to go and waiting could hold the user back for
    // seconds.
    if (claimed === null && !claiming) void claimPractice()
    onBack()
  }

  async function claimReward() {
    setClaiming(true)
    // With a session this takes at most about 6 seconds, then gives `later`. A rejected reward
    // request is already caught inside, so `claiming` doesn't get stuck on it.
    const outcome = await claimPractice()
    setClaiming(false)
    setClaimed(outcome)
    // The sheet then shows the text for `later` or `none`, without sound or vibration.
    if (!outcome.ok) return
    playSfx('coin')
    haptic('success')
  }

  return (
    <Sheet
      open={open}
      onClose={leavePractice}
      title={t('football.practice.done.title')}
      header={
        <PrizeArt tone="gold" confetti={outcome === 'win' ? 'pop' : undefined}>
          {outcome === 'win' ? (
            <EndToy src={TOY_ART.trophy} size={140} />
          ) : (
            <span className="end-toy">
              <KitArt kind="ball" id={ball} size={180} round={false} />
            </span>
          )}
        </PrizeArt>
      }
    >
      <div className="flex flex-col items-center text-center">
        <h2 className="font-bold text-[28px] leading-10">{t('football.practice.done.title')}</h2>
        <p className="text-ink-muted">{t(`football.practice.done.${outcome}`, { a: num(a), b: num(b) })}</p>
        <div className="mt-5 flex w-full flex-col items-center gap-2.5">
          {claimed === null ? (
            <Button variant="gold" size="lg" block icon={<Gift size={20} />} loading={claiming} onClick={claimReward}>
              {t('football.practice.claim')}
            </Button>
          ) : claimed.ok ? (
            <Rise className="h2 inline-flex min-h-13 items-center gap-2 rounded-full bg-gold-soft px-5 text-gold">
              <CoinArt size={24} />
              {t('football.practice.got', { n: num(claimed.coins) })}
            </Rise>
          ) : (
            <p className="grid min-h-13 place-items-center text-balance text-ink-muted">{t(`football.practice.${claimed.why}`)}</p>
          )}
          <Button variant={claimed === null ? 'ghost' : 'primary'} size="lg" block onClick={leavePractice}>
            {t('football.practice.back')}
          </Button>
        </div>
      </div>
    </Sheet>
  )
}
