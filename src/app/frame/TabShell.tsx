import { type RefObject, startTransition, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { useFlavor } from '#/core/access/flavor'
import { isMeteredConnection } from '#/core/device/connection'
import { useIsWide } from '#/core/device/mediaQueries'
import { useSessionStore } from '#/core/session/sessionStore'
import { useSessionKey } from '#/core/session/useSessionKey'
import { isAtGame } from '#/games/platform/gamePaths'
import { afterPaint } from '#/lib/afterPaint'
import { afterFirstContent, contentExpected } from '#/lib/firstContent'
import { whenUserIdle } from '#/lib/whenUserIdle'
import { useShellCovered } from '#/ui/navigation/navigation'
import { screens, tabPages } from '../routes'
import { hasEntered } from '../session/hasEntered'
import { type Tab, tabsFor } from '../tabs'
import { lazyComponent } from './lazyComponent'
import { PartBoundary } from './PartBoundary'
import { prefetchScreens } from './prefetchScreens'
import { QuietTab } from './QuietTab'
import { StackSlot } from './StackSlot'
import { findScreen } from './screen'
import { TabBar } from './TabBar'
import { TabPanel } from './TabPanel'
import { usePainted } from './usePainted'

const SideRail = lazyComponent(async () => (await import('./SideRail')).SideRail)
const AuthStage = lazyComponent(async () => (await import('#/account/AuthStage')).AuthStage, !hasEntered())

/** The frame of the main tabs. It stays mounted below full screens, so tabs keep their state and scroll position. */
export function TabShell() {
  const { pathname } = useLocation()
  const wide = useIsWide()
  const entered = useSessionStore(hasEntered)
  const person = useSessionKey()
  const playing = isAtGame(pathname)
  const tabs = tabsFor(useFlavor())
  const front = tabs.find(({ path }) => path === pathname)?.path
  const [shown, setShown] = useState(front)
  if (front && front !== shown) setShown(front)
  // Also derived from the address, so that the styles of a new screen and of the tabs below it are calculated in one pass.
  const isOverlaid = useShellCovered()
  const covered = isOverlaid || !front
  const content = useRef<HTMLDivElement>(null)
  useHideWhileCovered(content, covered)
  const painted = usePainted()
  const mounted = useMountedTabs(tabs, pathname, entered ? person : null)
  return (
    <div className="fixed inset-0 bg-bg" data-tabs data-covered={covered || undefined}>
      <div ref={content} className="absolute inset-0 flex pr-[env(safe-area-inset-right)] pl-[env(safe-area-inset-left)]">
        {wide && (
          <div className="flex w-19 shrink-0 border-line border-e bg-surface">
            <PartBoundary shape="nothing">
              <SideRail />
            </PartBoundary>
          </div>
        )}
        <main className="ends-above-stack relative min-w-0 flex-1 overflow-hidden">
          {painted &&
            entered &&
            tabs.map((tab) => {
              const visible = tab.path === front
              return (
                <TabPanel
                  key={tab.path}
                  visible={visible}
                  shown={tab.path === shown}
                  covered={covered}
                  scrolls={tab.path !== '/' && tab.path !== '/explore'}
                >
                  {(visible || mounted.includes(tab.path)) && <Page key={person} tab={tab} active={visible} />}
                </TabPanel>
              )
            })}
          {!entered && (
            <PartBoundary shape="nothing">
              <AuthStage />
            </PartBoundary>
          )}
        </main>
        {/* Hidden before the sign-in, which would cover it and has more to render. */}
        {entered && !wide && !playing && <TabBar />}
        <StackSlot overTabs={!wide} />
      </div>
    </div>
  )
}

/**
 * Stops rendering the tabs and their bar while something covers them, as soon as the cover has been painted. Also keeps them out of reach
 * of the keyboard and of screen readers. Transitions that are still running are cancelled: a transition that is hidden midway never ends, and
 * requests every frame.
 *
 * `content` must not be a sibling of the screens. Otherwise, Chromium 156 sometimes doesn't render the tabs again when a screen is
 * removed at the same moment, and the page stays blank.
 */
function useHideWhileCovered(content: RefObject<HTMLElement | null>, covered: boolean): void {
  useLayoutEffect(() => {
    if (!covered) return
    const element = content.current!
    const cancel = afterPaint(() => {
      for (const move of element.getAnimations({ subtree: true })) if (move instanceof CSSTransition) move.cancel()
      element.style.contentVisibility = 'hidden'
    })
    return () => {
      cancel()
      element.style.contentVisibility = ''
    }
  }, [covered, content])
}

/** Whether the open page has shown its content, so that the rest may load. */
function useContentShown(entered: boolean, plays: boolean): boolean {
  const [isShown, setShown] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: after the sign-in, another page has to show its content first
  useEffect(() => {
    contentExpected()
    setShown(false)
    return afterFirstContent(() => setShown(true))
  }, [entered])
  // New code adds styles, which recalculates those of the whole page.
  useEffect(() => (isShown && !plays ? prefetchScreens() : undefined), [isShown, plays])
  return isShown
}

/**
 * The tabs that are mounted. A tab that was opened stays mounted. The others are mounted one by one after the open one has shown its
 * content and the user is idle; on metered connections only when opened, because each page loads its data. None is mounted during a game.
 * `person`: the current user. Another one gets new pages.
 */
function useMountedTabs(tabs: readonly Tab[], path: string, person: number | null): readonly string[] {
  const entered = person !== null
  const [mounted, setMounted] = useState<readonly string[]>(() => (entered && tabs.some((tab) => tab.path === path) ? [path] : []))
  const paths = tabs.map((tab) => tab.path)
  const plays = !paths.includes(path) && findScreen(screens, path)?.screen.activity === 'play'
  const isContentShown = useContentShown(entered, plays)
  const [last, setLast] = useState(person)
  if (last !== person) {
    setLast(person)
    setMounted([])
  } else if (entered && paths.includes(path) && !mounted.includes(path)) setMounted([...mounted, path])

  const next = entered && isContentShown ? paths.find((tab) => !mounted.includes(tab)) : undefined
  useEffect(() => {
    if (next && !plays && !isMeteredConnection()) return whenUserIdle(() => startTransition(() => setMounted((now) => [...now, next])))
  }, [next, plays])
  return mounted
}

function Page({ tab, active }: { tab: Tab; active: boolean }) {
  const Screen = tabPages[tab.path]
  return Screen ? <Screen active={active} /> : <QuietTab tab={tab} />
}
