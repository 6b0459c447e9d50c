import { Check } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { CopyButton } from '#/ui/kit/buttons/CopyButton'
import { ScratchFoil } from '../gifts/ScratchFoil'
import { engraveFoilText } from './engraveFoilText'
import { RewardPrizeFace } from './RewardPrizeFace'
import type { RewardCard } from './rewardCards'
import './rewardTicket.css'

const INSET = 8
const HIDDEN_CODE = '•••-•••••'

interface RewardTicketProps {
  card: RewardCard
  uncovered: boolean
  lite: boolean
  onReveal: () => void
}

/** A reward card that looks like a ticket: the prize below a foil, and a stub that says where the prize went. */
export function RewardTicket({ card, uncovered, lite, onReveal }: RewardTicketProps) {
  const t = useT()
  const num = useNum()
  const { id, state, code, prize } = card
  const top = useRef<HTMLDivElement>(null)
  const [size, setSize] = useState<{ width: number; height: number } | null>(null)
  useEffect(() => {
    const box = top.current!
    const observer = new ResizeObserver(() => {
      // The layout size, which the sheet's opening animation doesn't affect. It is 0 if the element has just been removed.
      const { offsetWidth: width, offsetHeight: height } = box
      if (!width) return
      setSize((old) => (old && old.width === width && old.height === height ? old : { width, height }))
    })
    observer.observe(box)
    return () => observer.disconnect()
  }, [])
  const foil = state === 'new' && size && { width: size.width - 2 * INSET, height: size.height - 2 * INSET }

  return (
    <div className="reward-ticket">
      <div ref={top} className="relative h-56">
        <RewardPrizeFace prize={prize} uncovered={uncovered} />
        {foil && (
          <>
            <ScratchFoil
              {...foil}
              radius={18}
              style={{ top: INSET, left: INSET }}
              engraveKey={`${id}:${Math.round(foil.width)}x${Math.round(foil.height)}`}
              engrave={(context, width, height, colors) => {
                const at = (y: number) => ({ x: width / 2, y: height / 2 + y })
                const word = t(prize.kind === 'code' ? 'reward.foil.code' : 'reward.foil.gift')
                engraveFoilText(context, colors, word, { ...at(-14), size: Math.min(40, width / 7) })
                engraveFoilText(context, colors, t('reward.foil.scratch'), { ...at(28), size: 16, weight: 800 })
              }}
              revealed={uncovered}
              onReveal={onReveal}
              lite={lite}
              label={t('reward.hint.scratch')}
            />
            {!lite && !uncovered && <span aria-hidden="true" className="reward-sheen" />}
          </>
        )}
      </div>
      <div className="reward-tear" />
      <div className="flex min-h-18 items-center gap-3 px-5 py-3">
        {prize.kind === 'code' ? (
          <>
            <span className="min-w-0 flex-1 text-start">
              <span className="tiny block text-ink-muted">{t('reward.code')}</span>
              <span dir="ltr" className={`h2 block select-text truncate text-start tracking-[0.1em] ${code ? '' : 'text-ink-faint'}`}>
                {code ?? HIDDEN_CODE}
              </span>
            </span>
            <CopyButton variant="tonal" label={t('reward.copy')} text={code ?? ''} />
          </>
        ) : (
          <p className="h3 flex w-full items-center justify-center gap-2 text-center">
            {state === 'landed' && <Check size={19} strokeWidth={3} aria-hidden="true" className="shrink-0 text-live" />}
            {state === 'landed' ? t(`reward.landed.${prize.kind}`, { n: num(prize.amount) }) : t('reward.hint.gift')}
          </p>
        )}
      </div>
    </div>
  )
}
