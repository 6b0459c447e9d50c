import { Bell, Search, SlidersHorizontal } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePick, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { useUnreadNotifications } from '#/core/unread/useUnreadNotifications'
import { whileForeground } from '#/lib/whileForeground'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useScrollProgress } from '#/ui/kit/scrolling/useScrollProgress'
import { DEMO_TAG_LABELS } from '../exploreTopics'

const HINT_ROTATE_MS = 3200
/** Scroll distance after which the header's background is complete. */
const GROUND_PX = 24

interface ExploreHeaderProps {
  active: boolean
  /** Number of active filters. */
  filters?: number
  /** Suggestions for a search. */
  tags: readonly string[]
  onBell: () => unknown
  onSearch: () => unknown
  onFilter: () => unknown
}

/** Stays at the top of the feed, with buttons for notifications, the search and the filters. */
export function ExploreHeader({ active, filters = 0, tags, onBell, onSearch, onFilter }: ExploreHeaderProps) {
  const t = useT()
  const pick = usePick()
  const unread = useUnreadNotifications()
  const header = useRef<HTMLElement>(null)
  useScrollProgress(header, GROUND_PX, '--kv-exp-p')
  return (
    <header ref={header} className="explore-header sticky top-0 z-20 flex items-center gap-2 px-4 pt-[calc(var(--kv-safe-top)+8px)] pb-2">
      <HeaderButton round label={t('explore.bell')} icon={<Bell size={20} />} count={unread} onClick={onBell} />
      <PlainButton
        className="glass @container flex min-h-11 min-w-0 flex-1 items-center gap-2 rounded-full ps-3.5 pe-1.5 text-ink-muted transition-transform duration-150 ease-kv active:scale-[0.98]"
        feel="select"
        onClick={onSearch}
      >
        <Search aria-hidden="true" size={19} className="shrink-0" />
        <span className="flex-1 text-start">{t('explore.search')}</span>
        <Hint active={active} hints={tags.length ? tags : DEMO_TAG_LABELS.map(pick)} />
      </PlainButton>
      <HeaderButton
        round
        label={t('explore.set.title')}
        icon={<SlidersHorizontal size={19} />}
        count={filters}
        className={cn(filters > 0 && 'text-brand')}
        onClick={onFilter}
      />
    </header>
  )
}

/** Cycles through the suggestions while the page is visible. */
function Hint({ active, hints }: { active: boolean; hints: readonly string[] }) {
  const still = usePrefersReducedMotion()
  const [turn, setTurn] = useState(0)
  const { length } = hints
  useEffect(() => {
    if (!active || still || length < 2) return
    return whileForeground(() => {
      const timer = setInterval(() => setTurn((now) => (now + 1) % length), HINT_ROTATE_MS)
      return () => clearInterval(timer)
    })
  }, [active, still, length])
  const hint = hints[turn % length]!
  return (
    // A narrow field has no room for a whole word.
    <span aria-hidden="true" className="@min-[12rem]:block hidden max-w-[58%] overflow-hidden rounded-full bg-brand-soft px-3 text-brand">
      <span key={hint} {...langAndDir(hint)} className="explore-hint tiny block truncate py-2 font-bold">
        {hint}
      </span>
    </span>
  )
}
