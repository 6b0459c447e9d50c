/*
 * Renders the tabs as a vertical column of links with a pill marking the active one. Tabs, active
 * index and counts come from shared hooks, and each link receives its share as props. Plain clicks
 * are handled by the router, while clicks meant for a new tab are left to the browser.
 */
import type { MouseEvent } from 'react'
import { useLocation } from 'react-router'
import { useMyAvatar, useMyName } from '#/account/ownIdentity'
import { useT } from '#/core/i18n/hooks'
import { kindOf } from '#/core/rules/styleCatalogue'
import { useMyStyle } from '#/rewards/style/styleStore'
import { Avatar } from '#/ui/identity/Avatar'
import { cn } from '#/ui/kit/cn'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { type Tab, useTabs } from '../tabs'
import { onTabEnter } from './onTabEnter'
import { Pill } from './TabBar'
import { CountBubble, shouldOpenInNewTab, TabIcon, useTabNames } from './TabItem'
import { useTabCounts } from './useTabCounts'

/** The main navigation on wide screens. */
export function SideRail() {
  const t = useT()
  const { tabs, active } = useTabs()
  const counts = useTabCounts()
  // Tabs without an entry in `counts` get 0 and so show no bubble. `/explore` gets 0 even if it
  // has a count.
  return (
    <nav aria-label={t('nav.tabs')} className="flex w-full flex-col items-center gap-6 pt-5">
      <span aria-hidden="true" className="size-9 rounded-full bg-cosmic shadow-glow-brand" />
      <div className="relative flex w-full flex-col">
        <Pill column count={tabs.length} index={active} />
        {tabs.map((tab, k) => (
          <RailLink key={tab.path} tab={tab} active={k === active} count={tab.path === '/explore' ? 0 : (counts[tab.path] ?? 0)} />
        ))}
      </div>
    </nav>
  )
}

/**
 * A real `href` keeps the browser's own link functions, so the click handler has to stop the page
 * load itself.
 */
function RailLink({ tab, active, count }: { tab: Tab; active: boolean; count: number }) {
  const t = useT()
  const name = useTabNames()(tab, count)
  const navigate = useNavigate()
  const { pathname } = useLocation()

  function onClick(event: MouseEvent): void {
    if (shouldOpenInNewTab(event)) return
    event.preventDefault()
    // Clicking the tab of the current address replaces the history entry, so repeated clicks don't
    // add steps to go back through. From a page below a tab, the address differs and a new entry
    // is added.
    navigate(tab.path, { replace: pathname === tab.path })
  }

  // Pointing at an inactive link already calls `onTabEnter`, before any click. A tab without an
  // icon shows the user's own picture.
  return (
    <a
      href={tab.path}
      onClick={onClick}
      aria-label={name}
      aria-current={active ? 'page' : undefined}
      title={t(tab.label)}
      onPointerEnter={() => !active && onTabEnter(tab.path)}
      className={cn('relative grid h-15 place-items-center', active ? 'text-love' : 'text-ink-muted hover:text-ink')}
    >
      <span className="relative">
        {tab.icon ? <TabIcon tab={tab} active={active} /> : <MyFace />}
        {count > 0 && <CountBubble count={count} mine={!tab.icon} />}
      </span>
    </a>
  )
}

/**
 * A separate component, so the hooks for the user's picture, name and style run only for a tab
 * that shows them.
 */
function MyFace() {
  const { src, fallback } = useMyAvatar()
  return <Avatar size="xs" src={src} fallback={fallback} name={useMyName()} aura={kindOf(useMyStyle().aura)} />
}
