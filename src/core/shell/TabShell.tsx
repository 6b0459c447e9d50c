import { useDeferredValue, useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'
import { AuthStage } from '#/account/AuthStage'
import { useIsWide } from '#/core/device/mediaQueries'
import { useFlavor } from '#/core/net/flavour'
import { useSessionStore } from '#/core/net/sessionStore'
import { useShellCovered } from '#/ui/kit/navigation'
import { QuietTab } from './QuietTab'
import { tabPages } from './routes'
import { SideRail } from './SideRail'
import { TabBar } from './TabBar'
import { TabPanel } from './TabPanel'
import { type Tab, tabsFor } from './tabs'

const GAMES = ['/ludo', '/football', '/yahtzee', '/nard', '/chess']

/** The frame of the main sections. It stays mounted under every full screen, so the tabs keep their state and scroll position. */
export function TabShell() {
  const { pathname } = useLocation()
  const wide = useIsWide()
  const covered = useShellCovered()
  const main = useRef<HTMLElement>(null)
  useKeptScroll(main, covered)
  const entered = useSessionStore(({ userId, guestAt }) => !!userId || !!guestAt)
  /** The tabs that don't show come after the first paint. */
  const painted = useDeferredValue(true, false)
  const playing = GAMES.some((game) => pathname.startsWith(game))
  return (
    <div className="fixed inset-0 flex bg-bg">
      {wide && <SideRail />}
      <main ref={main} className="relative min-w-0 flex-1 overflow-hidden" style={{ contentVisibility: covered ? 'hidden' : undefined }}>
        {tabsFor(useFlavor()).map((tab) => {
          const visible = pathname === tab.path
          return (
            <TabPanel key={tab.path} visible={visible} scrolls={tab.path !== '/' && tab.path !== '/explore'}>
              {(visible || painted) && (tab.path === '/' && !entered ? <AuthStage /> : <Page tab={tab} active={visible} />)}
            </TabPanel>
          )
        })}
      </main>
      {!wide && !playing && <TabBar />}
    </div>
  )
}

function Page({ tab, active }: { tab: Tab; active: boolean }) {
  const Screen = tabPages[tab.path]
  return Screen ? <Screen active={active} /> : <QuietTab tab={tab} />
}

/** Content that is not drawn loses its scroll position: it is kept while a full screen covers the tabs. */
function useKeptScroll(main: React.RefObject<HTMLElement | null>, covered: boolean): void {
  const kept = useRef(new Map<Element, number>())
  useLayoutEffect(() => {
    const scroller = main.current?.querySelector('[data-tab-scroller]')
    if (covered && scroller?.scrollTop) kept.current.set(scroller, scroller.scrollTop)
    if (covered) return
    for (const [element, top] of kept.current) element.scrollTop = top
    kept.current.clear()
  }, [covered, main])
}
