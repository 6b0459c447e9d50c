import { type ComponentType, lazy, memo, type RefObject, Suspense, startTransition, useEffect, useState } from 'react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { firstPaint } from '#/lib/firstPaint'
import { loadOnce } from '#/lib/loadOnce'
import { pause } from '#/lib/time'
import { withRetries } from '#/lib/withRetries'
import { useArrival } from '../links/arrive'
import { loadStyles } from './loadStyles'

type Load<Props> = () => Promise<ComponentType<Props>>
interface Part<Props> {
  Content?: ComponentType<Props>
  error?: unknown
}

/** Some code failed to load. */
let missing = false

/**
 * Loads the code, and the texts and styles that it needs. Everything waits for the first paint, except for what the first paint shows,
 * which contains its own texts and styles.
 */
async function fetchPart<Props>(load: Load<Props>, isFirst = false): Promise<ComponentType<Props>> {
  if (!isFirst) await firstPaint()
  try {
    return (await Promise.all([withRetries(load), !isFirst && loadTexts(), !isFirst && withRetries(loadStyles)]))[0]
  } catch (error) {
    missing = true
    throw error
  }
}

/** The code of one component, shared by all places that show it. */
class Source<Props> {
  here?: ComponentType<Props>
  readonly fetch: () => Promise<ComponentType<Props>>

  constructor(load: Load<Props>, isFirst: boolean) {
    this.fetch = loadOnce(async () => {
      this.here = await fetchPart(load, isFirst)
      return this.here
    })
  }
}

/**
 * A component whose code loads when it first renders, so that the start doesn't wait for code that it doesn't show. Until then, it renders
 * `Waiting`, or nothing. It doesn't use `Suspense`, because React delays content that has suspended. Failed code is requested again at the
 * next mount.
 * `isFirst`: part of the first paint, so it is requested before anything renders.
 */
export function lazyComponent<Props extends object>(load: Load<Props>, isFirst = false, Waiting?: ComponentType): ComponentType<Props> {
  const source = new Source(load, isFirst)
  if (isFirst) source.fetch().catch(() => {})
  return (props) => <OnDemand source={source} props={props} Waiting={Waiting} />
}

interface OnDemandProps<Props> {
  source: Source<Props>
  props: Props
  Waiting?: ComponentType
}

function OnDemand<Props extends object>({ source, props, Waiting }: OnDemandProps<Props>) {
  const [{ Content, error }, setPart] = useState<Part<Props>>(() => ({ Content: source.here }))
  useEffect(() => {
    let isUnmounted = false
    const showPart = (part: Part<Props>) => isUnmounted || startTransition(() => setPart((shown) => (shown.Content ? shown : part)))
    source.fetch().then(
      (Content) => showPart({ Content }),
      (error) => showPart({ error }),
    )
    return () => {
      isUnmounted = true
    }
  }, [source])
  if (error) throw error
  if (Content) return <Content {...props} />
  return Waiting && <Waiting />
}

/** React remembers a failed import forever. These callbacks replace the component. */
const renewals = new Set<() => void>()

/** Lets code that failed to load be requested again at the next render. Returns whether there was any. */
export function retryFailedChunks(): boolean {
  const some = missing
  missing = false
  for (const recreateScreen of renewals) recreateScreen()
  renewals.clear()
  return some
}

/** How long the previous page stays visible while the next one's code loads. */
const STAYS_MS = 1000

interface Arriving {
  page: RefObject<Element | null>
}

/** Moves the focus to the visible page: while the code is still loading, to the back button, and then to the content. */
function withArrival<Props extends object>(Content: ComponentType<Props>): ComponentType<Props & Arriving> {
  // This component renders on every change of address; the content doesn't.
  const Still = memo(Content) as unknown as ComponentType<object>
  return ({ page, ...props }) => {
    useArrival(page)
    return <Still {...props} />
  }
}

/** The same for a full screen. The previous page stays visible until the screen can render. If that takes long, `Waiting` shows. */
export function lazyScreen<Props extends object>(load: Load<Props>, Waiting: ComponentType): ComponentType<Props & Arriving> {
  const Meanwhile = withArrival(Waiting)
  const createScreen = () =>
    lazy(async () => {
      const coming = fetchPart(load).then((Content) => ({ default: withArrival(Content) }))
      coming.catch(() => renewals.add(recreateScreen))
      const Late = lazy(() => coming)
      const late = pause(STAYS_MS).then(() => ({
        default: (props: Props & Arriving) => (
          <Suspense fallback={<Meanwhile page={props.page} />}>
            <Late {...props} />
          </Suspense>
        ),
      }))
      return Promise.race([coming, late])
    })
  let Screen = createScreen()
  const recreateScreen = () => {
    Screen = createScreen()
  }
  return (props) => <Screen {...props} />
}
