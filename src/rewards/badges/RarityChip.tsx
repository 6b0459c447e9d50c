import { usePick } from '#/core/i18n/hooks'
import { RARITY_COLORS, RARITY_NAMES, type Rarity } from '#/core/rules/badges'

export function RarityChip({ rarity }: { rarity: Rarity }) {
  const pick = usePick()
  const color = RARITY_COLORS[rarity]
  return (
    <span
      className="tiny rounded-full px-2.5 py-1 font-bold"
      // The colour of common badges is too faint for text.
      style={{ color: rarity === 'common' ? 'var(--kv-ink-muted)' : color, boxShadow: `inset 0 0 0 1.5px ${color}` }}
    >
      {pick(RARITY_NAMES[rarity])}
    </span>
  )
}
