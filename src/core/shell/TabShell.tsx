import { Suspense, startTransition, useEffect, useState } from 'react'
import { useLocation } from 'react-router'
import { useIsWide } from '#/core/device/mediaQueries'
import { useFlavor } from '#/core/net/flavour'
import { useSessionStore } from '#/core/net/sessionStore'
import { afterFirstContent } from '#/lib/firstContent'
import { whenStill } from '#/lib/whenStill'
import { useShellCovered } from '#/ui/kit/navigation'
import { onDemand } from './onDemand'
import { PartBoundary } from './PartBoundary'
import { QuietTab } from './QuietTab'
import { tabPages } from './routes'
import { SideRail } from './SideRail'
import { TabBar } from './TabBar'
import { TabPanel } from './TabPanel'
import { type Tab, tabsFor } from './tabs'

const AuthStage = onDemand(async () => {
  // The sheet over it would be asked for only when the layers are there.
  void import('#/account/SignInSheet').catch(() => {})
  return (await import('#/account/AuthStage')).AuthStage
})

const GAMES = ['/ludo', '/football', '/yahtzee', '/nard', '/chess']

/** The frame of the main sections. It stays mounted under every full screen, so the tabs keep their state and scroll position. */
export function TabShell() {
  const { pathname } = useLocation()
  const wide = useIsWide()
  const covered = useShellCovered()
  const entered = useSessionStore(({ userId, guestAt }) => !!userId || !!guestAt)
  const playing = GAMES.some((game) => pathname.startsWith(game))
  const tabs = tabsFor(useFlavor())
  const mounted = useMountedTabs(tabs, pathname, entered)
  return (
    <div className="fixed inset-0 flex bg-bg" inert={covered}>
      {wide && <SideRail />}
      <main className="relative min-w-0 flex-1 overflow-hidden" style={{ contentVisibility: covered ? 'hidden' : undefined }}>
        {entered ? (
          tabs.map((tab) => {
            const visible = pathname === tab.path
            return (
              <TabPanel key={tab.path} visible={visible} scrolls={tab.path !== '/' && tab.path !== '/explore'}>
                {(visible || mounted.includes(tab.path)) && <Page tab={tab} active={visible} />}
              </TabPanel>
            )
          })
        ) : (
          <PartBoundary shape="nothing">
            <Suspense>
              <AuthStage />
            </Suspense>
          </PartBoundary>
        )}
      </main>
      {!wide && !playing && <TabBar />}
    </div>
  )
}

/** Which tabs have a page. One that was open keeps it. The others get theirs one by one, when the open one has shown its content and nobody moves. */
function useMountedTabs(tabs: readonly Tab[], path: string, entered: boolean): readonly string[] {
  const [mounted, setMounted] = useState<readonly string[]>([])
  const [calm, setCalm] = useState(false)
  const paths = tabs.map((tab) => tab.path)
  if (entered && paths.includes(path) && !mounted.includes(path)) setMounted([...mounted, path])
  if (!entered && mounted.length) setMounted([])
  useEffect(() => (entered ? afterFirstContent(() => setCalm(true)) : undefined), [entered])

  const next = entered && calm ? paths.find((tab) => !mounted.includes(tab)) : undefined
  useEffect(() => {
    if (next) return whenStill(() => startTransition(() => setMounted((now) => [...now, next])))
  }, [next])
  return mounted
}

function Page({ tab, active }: { tab: Tab; active: boolean }) {
  const Screen = tabPages[tab.path]
  return Screen ? <Screen active={active} /> : <QuietTab tab={tab} />
}
