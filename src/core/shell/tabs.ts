import { Compass, Gamepad2, type LucideIcon, MessageCircle, Radar } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { type Flavor, useFlavor } from '#/core/net/flavour'
import type { TextKey } from '#/ui/i18n/translate'

export interface Tab {
  path: string
  label: TextKey
  /** None: the person's own picture. */
  icon?: LucideIcon
}

export const TABS: readonly Tab[] = [
  { path: '/', label: 'tab.around', icon: Radar },
  { path: '/messages', label: 'tab.messages', icon: MessageCircle },
  { path: '/game', label: 'tab.game', icon: Gamepad2 },
  { path: '/explore', label: 'tab.explore', icon: Compass },
  { path: '/me', label: 'tab.me' },
]

/** The tabs that a flavour of the app has. Without "around", the games come first. */
export function tabsFor({ around, social }: Flavor): readonly Tab[] {
  const shown = TABS.filter(({ path }) => (path !== '/' || around) && (path !== '/explore' || social))
  return around ? shown : [...shown].sort((a, b) => Number(b.path === '/game') - Number(a.path === '/game'))
}

/** Whether a path opens one of the main pages, where something may come up by itself. */
export const isMainPage = (path: string): boolean => path === '/notifications' || TABS.some((tab) => tab.path === path)

/** The tab that owns a path; −1 when none does. */
export const tabIndexOf = (tabs: readonly Tab[], path: string): number =>
  tabs.findIndex((tab) => tab.path === path || (tab.path !== '/' && path.startsWith(`${tab.path}/`)))

/** The tabs of this person's app, and which of them is active. */
export function useTabs(): { tabs: readonly Tab[]; active: number } {
  const tabs = tabsFor(useFlavor())
  return { tabs, active: tabIndexOf(tabs, useLocation().pathname) }
}

/** The last tab that was active, while the person is on a screen of none. */
export function useStickyIndex(index: number): number {
  const [last, setLast] = useState(0)
  if (index >= 0 && index !== last) setLast(index)
  return index >= 0 ? index : last
}
