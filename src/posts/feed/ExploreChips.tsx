import { Crown, ImageIcon, Play, Radio } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { Chip } from '#/ui/kit/buttons/Chip'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { EXPLORE_FILTERS, type ExploreFilter } from '../exploreTopics'

const ICONS: Partial<Record<ExploreFilter, ReactNode>> = {
  video: <Play size={15} />,
  photo: <ImageIcon size={15} />,
  online: <Radio size={15} />,
}

interface ExploreChipsProps {
  chip: ExploreFilter
  /** How many posts the filters for gold members would find. */
  counts: { near: number; online: number }
  gold: boolean
  onChange: (chip: ExploreFilter) => unknown
}

/** The filters of the feed. Those for nearby and online people are for gold members. */
export function ExploreChips({ chip, counts, gold, onChange }: ExploreChipsProps) {
  const t = useT()
  const num = useNum()
  return (
    <Scroller className="flex gap-2 px-4">
      {EXPLORE_FILTERS.map(({ id, label }) => {
        const count = id === 'near' || id === 'online' ? counts[id] : null
        const locked = count !== null && !gold
        return (
          <Chip
            key={id}
            active={id === chip}
            icon={locked ? <Crown size={15} fill="currentColor" className="text-gold-metal" /> : ICONS[id]}
            onClick={() => {
              if (locked) showGoldLimit('nearby')
              else onChange(id)
            }}
          >
            {t(label)}
            {!!count && <b className={cn('tiny tabular-nums', locked ? 'text-gold' : 'text-brand')}>{num(count)}</b>}
          </Chip>
        )
      })}
    </Scroller>
  )
}
