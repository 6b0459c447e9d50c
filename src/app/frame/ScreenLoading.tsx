/*
 * Stands in for a screen's content with a spinner and a working way out. The surrounding frame's
 * context tells whether leaving means closing or going back, which selects the icon and the spoken
 * label.
 */
import { ArrowLeft, X } from 'lucide-react'
import { use } from 'react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { HasCloseButton } from '#/ui/kit/screens/hasCloseButton'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { handleBack, leaveScreen } from '#/ui/navigation/backStack'

/** Shows while a screen's code loads slowly. The back button is in its usual place. */
export function ScreenLoading() {
  const t = useT()
  // This changes only the look: both forms leave through the same `handleBack`.
  const closes = use(HasCloseButton)
  const Icon = closes ? X : ArrowLeft
  return (
    <div className="relative grid h-full place-items-center bg-bg text-ink-muted">
      <PlainButton
        data-back
        aria-label={t(closes ? 'common.close' : 'common.back')}
        className="absolute start-2 top-[calc(var(--kv-safe-top)+6px)] grid size-11 place-items-center rounded-full text-ink"
        onClick={() => leaveScreen(handleBack)}
      >
        <Icon size={22} className="mirror" />
      </PlainButton>
      <Spinner size={22} />
    </div>
  )
}
