/*
 * Fills the page with a spinner and a working way back while a screen's code loads. The button
 * hands `handleBack` to `leaveScreen`, the same back handling that the device module offers.
 */
import { ArrowLeft, X } from 'lucide-react'
import { use } from 'react'
import { handleBack, leaveScreen } from '#/core/device/backStack'
import { useT } from '#/ui/i18n/hooks'
import { LiesOver } from '#/ui/kit/liesOver'
import { Spinner } from '#/ui/kit/Spinner'

/** A screen whose code is long in coming. The way back is where it will be. */
export function ScreenLoading() {
  const t = useT()
  // ScreenFrame provides this value from the screen's `over`: if true, the button is a cross
  // labelled as close, otherwise an arrow labelled as back.
  const closes = use(LiesOver)
  const Sign = closes ? X : ArrowLeft
  return (
    <div className="relative grid h-full place-items-center bg-bg text-ink-muted">
      <button
        type="button"
        data-back
        aria-label={t(closes ? 'common.close' : 'common.back')}
        className="absolute start-2 top-[calc(var(--kv-safe-top)+6px)] grid size-11 place-items-center rounded-full text-ink"
        onClick={() => leaveScreen(handleBack)}
      >
        <Sign size={22} className="mirror" />
      </button>
      <Spinner size={22} />
    </div>
  )
}
