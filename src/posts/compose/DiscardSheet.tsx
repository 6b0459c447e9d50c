import { useState } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'

interface DiscardSheetProps {
  open: boolean
  onClose: () => void
  /** Returns false if there was no room for the draft. Absent if there is nothing to save. */
  onKeep?: () => Promise<boolean>
  onDiscard: () => void
}

/** Asks whether to save or discard an unpublished post. */
export function DiscardSheet({ open, onClose, onKeep, onDiscard }: DiscardSheetProps) {
  const t = useT()
  const [state, setState] = useState<'idle' | 'busy' | 'full'>('idle')
  const close = () => {
    if (state === 'busy') return
    setState('idle')
    onClose()
  }
  return (
    <Sheet open={open} onClose={close} title={t('compose.discard')}>
      <p className="text-center text-ink-muted">{t('compose.discard.body')}</p>
      {state === 'full' && (
        <p role="alert" className="small mt-3 rounded-field bg-danger-soft px-4 py-3 text-danger">
          {t('compose.draft.full')}
        </p>
      )}
      <div className="mt-5 flex flex-col gap-2">
        {onKeep && (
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
        )}
        <Button variant="danger" size="lg" block disabled={state === 'busy'} onClick={onDiscard}>
          {t('compose.discard.yes')}
        </Button>
        <Button variant="ghost" size="lg" block disabled={state === 'busy'} onClick={close}>
          {t('common.cancel')}
        </Button>
      </div>
    </Sheet>
  )
}
