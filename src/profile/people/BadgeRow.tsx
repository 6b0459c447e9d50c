import { haptic } from '#/core/device/haptics'
import { BadgeArt } from '#/rewards/badges/BadgeArt'
import type { BadgeDef } from '#/rewards/badges/badges'
import { usePick } from '#/ui/i18n/hooks'
import { RARITY_COLORS } from '#/ui/rules/badges'

interface BadgeRowProps {
  badges: readonly BadgeDef[]
  onPick: (badge: BadgeDef) => void
}

/** A person's badges side by side, with their names. */
export function BadgeRow({ badges, onPick }: BadgeRowProps) {
  const pick = usePick()
  return (
    <div className="flex">
      {badges.map((badge) => (
        <button
          key={badge.id}
          type="button"
          className="tiny grid min-w-0 flex-1 justify-items-center gap-2 transition duration-150 ease-kv active:scale-94"
          onClick={() => {
            haptic('select')
            onPick(badge)
          }}
        >
          <BadgeArt badge={badge} size={76} />
          <span className="flex max-w-full items-center gap-1.5 px-1">
            <span aria-hidden="true" className="size-1.5 shrink-0 rounded-full" style={{ background: RARITY_COLORS[badge.rarity] }} />
            <span className="truncate">{pick(badge.name)}</span>
          </span>
        </button>
      ))}
    </div>
  )
}

/** Up to three badges, small enough for a line of text. */
export const BadgeStack = ({ badges }: { badges: readonly BadgeDef[] }) => (
  <span className="flex h-6.5 items-center justify-center">
    {badges.slice(0, 3).map((badge) => (
      <BadgeArt key={badge.id} badge={badge} size={26} className="-ms-2 first:ms-0" />
    ))}
  </span>
)
