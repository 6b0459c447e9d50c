/*
 * Shows one invite reward, either as words or as a picture. Both components branch on `kind`:
 * coins and diamonds get currency art, and the other kinds get a translated text or an icon.
 */
import { Crown, Frame, Medal, Rocket } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { ChestArt } from '#/rewards/ChestArt'
import { cn } from '#/ui/kit/cn'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import type { InviteReward } from './inviteStore'

interface InviteRewardProps {
  reward: { kind: InviteReward; amount?: number }
}

/** The reward for invited friends, as a text or as an amount with a coin or gem. */
export function InviteRewardText({
  reward: { kind, amount = 0 },
  size = 14,
  className,
}: InviteRewardProps & { size?: number; className?: string }) {
  const t = useT()
  const num = useNum()
  // Kinds other than currency have no number beside a picture, so the translation gets the amount,
  // 0 if none is given.
  if (kind !== 'coin' && kind !== 'diamond') return <span className={className}>{t(`invite.reward.${kind}`, { n: num(amount) })}</span>
  // The label on the wrapper gives screen readers one phrase instead of a bare number and a
  // picture.
  const Art = kind === 'coin' ? CoinArt : DiamondArt
  return (
    <span
      className={cn('inline-flex items-center justify-center gap-1 tabular-nums', className)}
      role="img"
      aria-label={t(`invite.reward.${kind}`, { n: num(amount) })}
    >
      {num(amount)}
      <Art size={size} />
    </span>
  )
}

/**
 * Icon, size before scaling, and colour class. Without a third entry the icon keeps the text
 * colour.
 */
const ICONS = { gold: [Crown, 22, 'text-gold'], boost: [Rocket, 22, 'text-gold'], frame: [Frame, 20], badge: [Medal, 20] } as const

/**
 * Kinds with their own art return first, so each remaining kind needs an entry in ICONS. Sizes are
 * rounded after scaling: a diamond at 1.7 is 26 * 1.7 = 44.2, so 44 px.
 */
export function InviteRewardIcon({ reward: { kind }, scale = 1 }: InviteRewardProps & { scale?: number }) {
  if (kind === 'diamond') return <DiamondArt size={Math.round(26 * scale)} />
  if (kind === 'coin') return <CoinArt size={Math.round(26 * scale)} />
  if (kind === 'box') return <ChestArt tier="gold" size={Math.round(34 * scale)} />
  const [Icon, size, color] = ICONS[kind]
  return <Icon aria-hidden="true" size={Math.round(size * scale)} className={color} />
}
