import { useState } from 'react'
import { usePick } from '#/core/i18n/hooks'
import { RARITY_COLORS } from '#/core/rules/badges'
import { BadgeArt } from '#/rewards/badges/BadgeArt'
import { BadgeSheet } from '#/rewards/badges/BadgeSheet'
import type { BadgeDef } from '#/rewards/badges/badges'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'

/** A person's badges side by side, with their names. A tap shows one of them in a sheet. */
export function BadgeRow({ badges }: { badges: readonly BadgeDef[] }) {
  const pick = usePick()
  const [open, setOpen] = useState<BadgeDef | null>(null)
  return (
    <>
      <div className="flex">
        {badges.map((badge) => (
          <PlainButton
            key={badge.id}
            className="tiny grid min-w-0 flex-1 justify-items-center gap-2 transition duration-150 ease-kv active:scale-94"
            feel="select"
            onClick={() => setOpen(badge)}
          >
            <BadgeArt badge={badge} size={76} />
            <span className="flex max-w-full items-center gap-1.5 px-1">
              <span aria-hidden="true" className="size-1.5 shrink-0 rounded-full" style={{ background: RARITY_COLORS[badge.rarity] }} />
              <span className="truncate">{pick(badge.name)}</span>
            </span>
          </PlainButton>
        ))}
      </div>
      <BadgeSheet badge={open} onClose={() => setOpen(null)} />
    </>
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
