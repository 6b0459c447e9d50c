import { type ComponentType, lazy, memo, type RefObject, Suspense, startTransition, useEffect, useState } from 'react'
import { firstPaint } from '#/lib/firstPaint'
import { patiently } from '#/lib/patiently'
import { pause } from '#/lib/time'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { useArrival } from './arrive'
import { loadStyles } from './loadStyles'

type Load<Props> = () => Promise<ComponentType<Props>>
interface Part<Props> {
  Content?: ComponentType<Props>
  error?: unknown
}

/** Some code didn't arrive. */
let missing = false

/** The code, and the texts and styles that it shows. What is the first thing to be seen brings its own, and all else waits until it is. */
async function fetchPart<Props>(load: Load<Props>, isFirst = false): Promise<ComponentType<Props>> {
  if (!isFirst) await firstPaint()
  try {
    return (await Promise.all([patiently(load), !isFirst && loadTexts(), !isFirst && patiently(loadStyles)]))[0]
  } catch (error) {
    missing = true
    throw error
  }
}

/** Where a part comes from: once for all places that show it. */
class Source<Props> {
  here?: ComponentType<Props>
  private coming?: Promise<ComponentType<Props>>
  constructor(
    private load: Load<Props>,
    private isFirst: boolean,
  ) {}

  async fetch(): Promise<ComponentType<Props>> {
    this.coming ??= fetchPart(this.load, this.isFirst)
    try {
      this.here = await this.coming
      return this.here
    } catch (error) {
      this.coming = undefined
      throw error
    }
  }
}

/**
 * A component whose code is fetched when it is first drawn: the start waits for nothing that it doesn't show. Nothing is there until it
 * comes, and then it shows at once: React would hold back for a while what a `Suspense` has waited for. What failed is asked for again
 * when it is next drawn. `isFirst`: it is what the start is to show, and asked for before anything is drawn.
 */
export function onDemand<Props extends object>(load: Load<Props>, isFirst = false): ComponentType<Props> {
  const source = new Source(load, isFirst)
  if (isFirst) source.fetch().catch(() => {})
  return (props) => <OnDemand source={source} props={props} />
}

function OnDemand<Props extends object>({ source, props }: { source: Source<Props>; props: Props }) {
  const [{ Content, error }, setPart] = useState<Part<Props>>(() => ({ Content: source.here }))
  useEffect(() => {
    let gone = false
    const show = (part: Part<Props>) => gone || startTransition(() => setPart((shown) => (shown.Content ? shown : part)))
    source.fetch().then(
      (Content) => show({ Content }),
      (error) => show({ error }),
    )
    return () => {
      gone = true
    }
  }, [source])
  if (error) throw error
  return Content && <Content {...props} />
}

/** React keeps a failed import for good. These replace it. */
const renewals = new Set<() => void>()

/** What couldn't be loaded is asked for again when it is next drawn. Tells whether there was any. */
export function renewFailedParts(): boolean {
  const some = missing
  missing = false
  for (const renew of renewals) renew()
  renewals.clear()
  return some
}

/** So long a page stays for one whose code is still on its way. */
const STAYS_MS = 1000

interface Arriving {
  page: RefObject<Element | null>
}

/** The focus comes with what there is to see: where the code is long in coming, to the way back first, and then to the content. */
function arriving<Props extends object>(Content: ComponentType<Props>): ComponentType<Props & Arriving> {
  // Each new address is looked at here, and draws nothing there.
  const Still = memo(Content) as unknown as ComponentType<object>
  return ({ page, ...props }) => {
    useArrival(page)
    return <Still {...props} />
  }
}

/** The same for a whole screen. The page from which it is opened stays until it can be drawn, or `Waiting` when that takes long. */
export function screenOnDemand<Props extends object>(load: Load<Props>, Waiting: ComponentType): ComponentType<Props & Arriving> {
  const Meanwhile = arriving(Waiting)
  const begin = () =>
    lazy(async () => {
      const coming = fetchPart(load).then((Content) => ({ default: arriving(Content) }))
      coming.catch(() => renewals.add(renew))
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
  let Screen = begin()
  const renew = () => {
    Screen = begin()
  }
  return (props) => <Screen {...props} />
}
