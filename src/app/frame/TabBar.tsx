import type { MouseEvent } from 'react'
import { useLocation } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useT } from '#/core/i18n/hooks'
import { useAttentionMark } from '#/notifications/attentionMark'
import { cn } from '#/ui/kit/cn'
import { handleBack, hasOverlayOnCurrentLayer } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { type Tab, useStickyIndex, useTabs } from '../tabs'
import { lazyComponent } from './lazyComponent'
import { onTabEnter } from './onTabEnter'
import { PartBoundary } from './PartBoundary'
import { CountBubble, shouldOpenInNewTab, TabIcon, useTabNames } from './TabItem'
import { useTabCounts } from './useTabCounts'
import './tabBar.css'

const AttentionDot = lazyComponent(async () => (await import('#/notifications/AttentionDot')).AttentionDot)

/**
 * The main navigation on phones: a translucent bar above the content. It is part of the first paint, so it reads the stores once for all
 * links.
 */
export function TabBar() {
  const t = useT()
  const nameOf = useTabNames()
  const { tabs, active } = useTabs()
  const counts = useTabCounts()
  const navigate = useNavigate()
  const { pathname } = useLocation()

  /** Tapping the active tab goes back one step at a time: closes the sheet, leaves the screen, then scrolls to the top. */
  function onClick(event: MouseEvent, path: string, isActive: boolean): void {
    if (!isActive && shouldOpenInNewTab(event)) return
    event.preventDefault()
    if (!isActive) navigate(path)
    else if (hasOverlayOnCurrentLayer()) {
      haptic('light')
      handleBack()
    } else if (pathname !== path) {
      if (!handleBack()) navigate(path, { replace: true })
    } else document.querySelector('[data-tab-scroller]')?.scrollTo({ top: 0, behavior: scrollBehavior() })
  }

  return (
    <nav aria-label={t('nav.tabs')} className="tab-bar hide-on-keyboard">
      <div className="glass relative mx-auto flex min-h-16 max-w-md items-center rounded-[26px] px-1.5">
        <Pill count={tabs.length} index={active} />
        {tabs.map((tab, k) => {
          const count = counts[tab.path] ?? 0
          return (
            <TabLink
              key={tab.path}
              tab={tab}
              label={t(tab.label)}
              name={nameOf(tab, count)}
              active={k === active}
              count={count}
              onClick={(event) => onClick(event, tab.path, k === active)}
            />
          )
        })}
      </div>
    </nav>
  )
}

/** Slides to the active tab, and is hidden while there is none. */
export function Pill({ count, index, column }: { count: number; index: number; column?: boolean }) {
  const place = useStickyIndex(index)
  return (
    <span
      aria-hidden="true"
      data-off={index < 0 || undefined}
      className={cn('tab-pill', column && 'is-column')}
      style={{ '--count': count, '--place': place } as React.CSSProperties}
    />
  )
}

interface TabLinkProps {
  tab: Tab
  label: string
  /** The accessible name. */
  name: string
  active: boolean
  count: number
  onClick: (event: MouseEvent) => void
}

/** A plain link, because the router's own would delay the first paint with its code. */
function TabLink({ tab, label, name, active, count, onClick }: TabLinkProps) {
  const isProfileTab = tab.path === '/me'
  return (
    <a
      href={tab.path}
      aria-label={name}
      aria-current={active ? 'page' : undefined}
      draggable={false}
      onPointerDown={() => {
        haptic('select')
        if (!active) onTabEnter(tab.path)
      }}
      onClick={onClick}
      className={cn(
        // With large text, a long label takes space from the short ones.
        'tiny relative flex min-w-min flex-1 flex-col items-center gap-0.5 px-1 py-2 transition-colors duration-200',
        active ? 'font-bold text-love' : 'text-ink-muted',
      )}
    >
      {/* As high as an icon, so that the larger avatar doesn't move the label. */}
      <span className="relative grid h-[22px] place-items-center">
        <TabIcon tab={tab} active={active} />
        {count > 0 && <CountBubble count={count} mine={isProfileTab} />}
        {isProfileTab && <ToDoDot />}
      </span>
      <span className="max-w-full truncate">{label}</span>
    </a>
  )
}

/** A dot that shows that there is something to do. */
function ToDoDot() {
  const toDo = useAttentionMark(({ act }) => act > 0)
  return (
    toDo && (
      <PartBoundary shape="nothing">
        <AttentionDot />
      </PartBoundary>
    )
  )
}
