import { type ReactNode, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { Button } from '../buttons/Button'
import { IconTile } from '../pictures/IconTile'
import type { Tone } from '../tones'
import { Sheet } from './Sheet'

export interface Question {
  title: string
  text?: ReactNode
  /** The button's label, which names the action: "Delete the post", not "Yes". */
  confirm: string
  cancel?: string
  /** The action can't be undone. */
  danger?: boolean
  icon?: ReactNode
  tone?: Tone
}

interface ConfirmSheetProps extends Question {
  open: boolean
  onClose: () => void
  /** If it returns a promise, the sheet stays open and busy until that resolves. If the result is `false`, it doesn't close. */
  onConfirm: () => unknown
}

/** Asks the user to confirm an action. `useConfirm` does the same with a function call. */
export function ConfirmSheet({ open, onClose, onConfirm, title, text, confirm, cancel, danger = false, icon, tone }: ConfirmSheetProps) {
  const t = useT()
  const [busy, setBusy] = useState(false)

  async function confirmAndClose(): Promise<void> {
    const runAction = async () => (await onConfirm()) === false || onClose()
    setBusy(true)
    await runAction().finally(() => setBusy(false))
  }

  return (
    <Sheet open={open} onClose={() => busy || onClose()} title={title} header={null}>
      <div className="flex flex-col items-center gap-2 pt-1 text-center">
        {icon && (
          <IconTile tone={tone ?? (danger ? 'danger' : 'brand')} className="mb-1 size-16 rounded-full">
            {icon}
          </IconTile>
        )}
        <h2 className="h2">{title}</h2>
        {text && <p className="text-ink-muted">{text}</p>}
        <div className="mt-4 flex w-full flex-col gap-2">
          <Button variant="primary" tone={danger ? 'danger' : tone} size="lg" block loading={busy} onClick={confirmAndClose}>
            {confirm}
          </Button>
          <Button variant="ghost" size="lg" block disabled={busy} onClick={onClose}>
            {cancel ?? t('common.cancel')}
          </Button>
        </div>
      </div>
    </Sheet>
  )
}
