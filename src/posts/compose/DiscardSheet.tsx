/*
 * Opens while the store's `sheet` is of the kind `discard`, and offers three ways on. Keeping
 * waits for `saveDraft` and leaves only if it succeeded, discarding leaves at once, and cancelling
 * clears `sheet` so that the user is back at the post. The local state locks the sheet during a
 * save and keeps the refusal visible after a failed one.
 */
import { useState } from 'react'
import { useStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import type { ComposeView } from './composeView'
import { MAX_DRAFTS, useIsDraftsFull } from './draftsStore'

interface DiscardSheetProps {
  view: ComposeView
  /** Called once the user has saved or discarded the post. */
  onLeave: () => void
}

/** Asks whether to save or discard an unpublished post. */
export function DiscardSheet({ view, onLeave }: DiscardSheetProps) {
  const t = useT()
  const num = useNum()
  // Announced in advance only for a post that wasn't opened from a draft. The `full` state below
  // has its own message, which appears after a failed save of either sort.
  const isFull = useIsDraftsFull()
  const open = useStore(view, ({ sheet }) => sheet?.kind === 'discard')
  /** The post was opened from a draft, which stays as it was if the changes are discarded. */
  const isDraft = useStore(view, ({ post }) => post.opened !== undefined)
  const [state, setState] = useState<'idle' | 'busy' | 'full'>('idle')
  const close = () => {
    // A save under way ends in `onLeave`, so the user can't return to the post in the meantime.
    if (state === 'busy') return
    // The component stays mounted while closed, so an old refusal would show again at the next
    // opening.
    setState('idle')
    view.setState({ sheet: null })
  }
  async function keep(): Promise<void> {
    setState('busy')
    const isSaved = await view.getState().saveDraft()
    setState(isSaved ? 'idle' : 'full')
    // The post isn't stored anywhere yet, so the sheet stays open and the user can still discard
    // or cancel.
    if (!isSaved) return
    haptic('success')
    onLeave()
  }
  function discard(): void {
    haptic('warning')
    view.getState().discard()
    onLeave()
  }
  return (
    <Sheet open={open} onClose={close} title={t('compose.discard')}>
      <p className="text-center text-ink-muted">{t(isDraft ? 'compose.discard.draftStays' : 'compose.discard.body')}</p>
      {isFull && !isDraft && <p className="small mt-3 text-center text-warning">{t('compose.draft.most', { n: num(MAX_DRAFTS) })}</p>}
      {state === 'full' && (
        <p role="alert" className="small mt-3 rounded-field bg-danger-soft px-4 py-3 text-danger">
          {t('compose.draft.full')}
        </p>
      )}
      <div className="mt-5 flex flex-col gap-2">
        <Button variant="primary" size="lg" block loading={state === 'busy'} onClick={keep}>
          {t('compose.draft.keep')}
        </Button>
        <Button variant="danger" size="lg" block disabled={state === 'busy'} onClick={discard}>
          {t(isDraft ? 'compose.discard.changes' : 'compose.discard.yes')}
        </Button>
        <Button variant="ghost" size="lg" block disabled={state === 'busy'} onClick={close}>
          {t('common.cancel')}
        </Button>
      </div>
    </Sheet>
  )
}
