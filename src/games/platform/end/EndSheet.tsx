import { CountUp } from '#/rewards/CountUp'
import { PrizeArt } from '#/rewards/celebrations/PrizeArt'
import { useT } from '#/ui/i18n/hooks'
import { CoinArt } from '#/ui/identity/CurrencyArt'
import { cn } from '#/ui/kit/cn'
import { Sheet } from '#/ui/kit/Sheet'
import { EndButtons } from './EndButtons'
import type { EndContent } from './EndScreen'

const WORD_COLORS = { win: 'text-success', draw: 'text-warning', lose: 'text-ink-muted' }
const TONES = { win: 'gold', draw: 'info', lose: 'brand' } as const
const CHIP = 'h2 inline-flex h-11 items-center gap-2 rounded-full px-4'

interface EndSheetProps extends EndContent {
  open: boolean
  /** The person wants to look at the board. */
  onClose: () => void
}

/** The end of a match as a sheet, with the board behind it and the hero on its edge. */
export function EndSheet({ open, onClose, outcome, hero, word, line, coins, xp, confetti, buttons, children }: EndSheetProps) {
  const t = useT()
  const thrown = confetti === undefined ? (outcome === 'win' ? 'pop' : undefined) : (confetti ?? undefined)
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={word}
      header={
        <PrizeArt tone={TONES[outcome]} confetti={thrown}>
          {hero}
        </PrizeArt>
      }
      footer={<EndButtons {...buttons} stacked />}
    >
      <div className="flex flex-col gap-4 text-center">
        <div>
          <h2 className={cn('font-bold text-[28px] leading-10', WORD_COLORS[outcome])}>{word}</h2>
          {line && <p className="text-ink-muted">{line}</p>}
        </div>
        {(!!coins || xp) && (
          <div className="flex justify-center gap-2.5">
            {!!coins && (
              <span className={cn(CHIP, 'bg-gold-soft text-gold')}>
                <CoinArt size={22} />
                <span dir="ltr">
                  +<CountUp to={coins} ms={900} delay={420} />
                </span>
              </span>
            )}
            {xp && (
              <span className={cn(CHIP, 'bg-brand-soft text-brand')}>
                <span dir="ltr">
                  +<CountUp to={xp.gained} ms={900} delay={420} />
                </span>
                <span className="small font-medium">{t('quiz.unit.xp')}</span>
              </span>
            )}
          </div>
        )}
        {children}
      </div>
    </Sheet>
  )
}
