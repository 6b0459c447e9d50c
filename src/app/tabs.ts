import { Compass, Gamepad2, type LucideIcon, MessageCircle, Radar } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { type Flavor, useFlavor } from '#/core/access/flavor'
import type { TextKey } from '#/core/i18n/translate'

export interface Tab {
  path: string
  label: TextKey
  /** Default: the user's avatar. */
  icon?: LucideIcon
}

export const TABS: readonly Tab[] = [
  { path: '/', label: 'tab.around', icon: Radar },
  { path: '/messages', label: 'tab.messages', icon: MessageCircle },
  { path: '/game', label: 'tab.game', icon: Gamepad2 },
  { path: '/explore', label: 'tab.explore', icon: Compass },
  { path: '/me', label: 'tab.me' },
]

/** The tabs of an app flavour. Without "around", games come first. */
export function tabsFor({ around, social }: Flavor): readonly Tab[] {
  const shown = TABS.filter(({ path }) => (path !== '/' || around) && (path !== '/explore' || social))
  return around ? shown : [...shown].sort((a, b) => Number(b.path === '/game') - Number(a.path === '/game'))
}

export const isTab = (path: string): boolean => TABS.some((tab) => tab.path === path)

/** Whether a path opens a main page, where sheets may open by themselves. */
export const isMainPage = (path: string): boolean => path === '/notifications' || isTab(path)

/** Index of the tab that owns a path; −1 if none does. */
export const tabIndexOf = (tabs: readonly Tab[], path: string): number =>
  tabs.findIndex((tab) => tab.path === path || (tab.path !== '/' && path.startsWith(`${tab.path}/`)))

/** The user's tabs, and the index of the active one. */
export function useTabs(): { tabs: readonly Tab[]; active: number } {
  const tabs = tabsFor(useFlavor())
  return { tabs, active: tabIndexOf(tabs, useLocation().pathname) }
}

/** The last active tab, for screens that belong to no tab. */
export function useStickyIndex(index: number): number {
  const [last, setLast] = useState(0)
  if (index >= 0 && index !== last) setLast(index)
  return index >= 0 ? index : last
}
