import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { Button } from '#/ui/kit/buttons/Button'
import { OtpInput } from '#/ui/kit/fields/OtpInput'
import { Sheet } from '#/ui/kit/sheets/Sheet'

const LENGTH = 6

interface TableCodeSheetProps {
  open: boolean
  /** The error that the last code caused. */
  trouble: TextKey | null
  onClose: () => void
  onGo: (code: string) => Promise<unknown>
}

/** Lets the user join a friend's table by its code. */
export const TableCodeSheet = ({ open, onClose, ...form }: TableCodeSheetProps) => {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('lobby.code.title')}>
      <CodeForm {...form} />
    </Sheet>
  )
}

/** A separate component, so that the field is empty each time the sheet opens. */
function CodeForm({ trouble, onGo }: Pick<TableCodeSheetProps, 'trouble' | 'onGo'>) {
  const t = useT()
  const [code, setCode] = useState('')
  /** The code to which the error belongs. */
  const [tried, setTried] = useState('')
  const [busy, setBusy] = useState(false)
  const wrong = code === tried ? trouble : null

  async function submitCode(): Promise<void> {
    if (busy || code.length < LENGTH) return
    setBusy(true)
    setTried(code)
    await onGo(code)
    setBusy(false)
  }

  return (
    <div className="flex flex-col items-center gap-4">
      <OtpInput
        value={code}
        length={LENGTH}
        label={t('lobby.code.hint')}
        error={wrong !== null && !busy}
        autoFocus
        onChange={setCode}
        onComplete={() => void submitCode()}
      />
      <p role="alert" className="small min-h-5 text-center text-danger">
        {wrong && t(wrong)}
      </p>
      <Button variant="primary" size="lg" block loading={busy} disabled={code.length < LENGTH} onClick={() => void submitCode()}>
        {t('lobby.code.go')}
      </Button>
    </div>
  )
}
