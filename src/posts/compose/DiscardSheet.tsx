import { useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'
import { MAX_DRAFTS, useIsDraftsFull } from './draftsStore'

interface DiscardSheetProps {
  open: boolean
  onClose: () => void
  /** The post was opened from a draft, which stays as it was if the changes are discarded. */
  isDraft: boolean
  /** Returns false if there was no room for the draft. */
  onKeep: () => Promise<boolean>
  onDiscard: () => void
}

/** Asks whether to save or discard an unpublished post. */
export function DiscardSheet({ open, onClose, isDraft, onKeep, onDiscard }: DiscardSheetProps) {
  const t = useT()
  const num = useNum()
  const isFull = useIsDraftsFull()
  const [state, setState] = useState<'idle' | 'busy' | 'full'>('idle')
  const close = () => {
    if (state === 'busy') return
    setState('idle')
    onClose()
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
        <Button
          variant="primary"
          size="lg"
          block
          loading={state === 'busy'}
          onClick={async () => {
            setState('busy')
            setState((await onKeep()) ? 'idle' : 'full')
          }}
        >
          {t('compose.draft.keep')}
        </Button>
        <Button variant="danger" size="lg" block disabled={state === 'busy'} onClick={onDiscard}>
          {t(isDraft ? 'compose.discard.changes' : 'compose.discard.yes')}
        </Button>
        <Button variant="ghost" size="lg" block disabled={state === 'busy'} onClick={close}>
          {t('common.cancel')}
        </Button>
      </div>
    </Sheet>
  )
}
