import { Check, Play } from 'lucide-react'
import type { CSSProperties } from 'react'
import { createPortal } from 'react-dom'
import { usePerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import { useBackClose } from '#/ui/navigation/backStack'
import { useOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
import { useAdOverlay } from './adOverlay'
import './adOverlay.css'

interface PrerollProps {
  late: boolean
  onSkip: () => void
  onCancel: () => void
}

function RewardedPreroll({ late, onSkip, onCancel }: PrerollProps) {
  const t = useT()
  useBackClose(true, onCancel)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a tap only skips a notice that closes by itself
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div data-kv-flash="preroll" className="preroll fixed inset-0 z-130 grid place-items-center bg-scrim px-8" onClick={onSkip}>
      <div
        role="status"
        className="preroll-card flex w-full max-w-72 flex-col items-center rounded-sheet bg-surface p-6 text-center shadow-elev-2"
      >
        <span className="grid size-16 place-items-center rounded-full bg-gold-fill text-on-gold inset-shadow-lit shadow-glow-gold">
          <Play size={28} fill="currentColor" aria-hidden="true" className="translate-x-0.5" />
        </span>
        <p className="h2 mt-4 text-balance">{t('ads.rewarded.preroll')}</p>
        <span className="mt-4 h-1.5 w-full overflow-hidden rounded-full bg-fill">
          <span className="preroll-bar keeps-time block size-full rounded-full bg-gold-fill" />
        </span>
        <p className="small mt-3 min-h-5 text-ink-muted">{late && t('ads.rewarded.loading')}</p>
      </div>
    </div>
  )
}

const SPARKS = { full: 12, lite: 6 }
const INKS = ['bg-gold-metal', 'bg-brand', 'bg-love']

/** The path of a spark. Neighbours differ in angle and distance. */
function sparkStyle(k: number, of: number): CSSProperties {
  const angle = (k / of) * 2 * Math.PI + (k % 2 ? 0.2 : -0.1)
  const far = 96 + 30 * (k % 3)
  const size = k % 3 ? 9 : 14
  return {
    width: size,
    height: size,
    animationDelay: `${150 + 45 * (k % 4)}ms`,
    '--x': `${(Math.cos(angle) * far).toFixed(1)}px`,
    '--y': `${(Math.sin(angle) * far).toFixed(1)}px`,
  } as CSSProperties
}

function RewardCelebration() {
  const t = useT()
  const count = SPARKS[usePerfMode()]
  return (
    <div data-kv-flash="done" role="status" className="granted pointer-events-none fixed inset-0 z-130 grid place-items-center">
      <div className="relative grid place-items-center">
        <span className="granted-ring absolute size-23 rounded-full border-2 border-gold-metal" />
        <span className="granted-ring is-second absolute size-23 rounded-full border-2 border-brand" />
        {Array.from({ length: count }, (_, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: their order never changes
          <span key={k} className={`granted-spark absolute rounded-full ${INKS[k % 3]}`} style={sparkStyle(k, count)} />
        ))}
        <span className="granted-badge grid size-23 place-items-center rounded-full bg-gold-fill text-on-gold inset-shadow-lit shadow-glow-gold">
          <Check size={46} strokeWidth={3} aria-hidden="true" />
        </span>
        <p className="granted-label h2 absolute top-full mt-4 whitespace-nowrap rounded-full bg-surface px-4 py-1.5 shadow-elev-2">
          {t('ads.rewarded.done')}
        </p>
      </div>
    </div>
  )
}

/** Covers the whole app before a rewarded video and after its reward. */
export function AdOverlayHost() {
  const shown = useAdOverlay((overlay) => overlay.shown)
  useOverlayActivity(shown && 'hold')
  if (!shown) return null
  // biome-ignore lint/plugin: it ends by itself
  return createPortal(
    shown.kind === 'preroll' ? (
      <RewardedPreroll key={shown.id} late={shown.late} onSkip={shown.skip} onCancel={shown.cancel} />
    ) : (
      <RewardCelebration key={shown.id} />
    ),
    document.body,
  )
}
