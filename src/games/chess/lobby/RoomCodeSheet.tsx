/*
 * Takes a code of six digits and gives it to onJoin, either once the field is full or on a tap of
 * the button. If the answer is null, the sheet closes; otherwise the text stays below the field
 * until the digits change.
 */
import { useState } from 'react'
import { useT } from '#/ui/i18n/hooks'
import type { TextKey } from '#/ui/i18n/translate'
import { Button } from '#/ui/kit/Button'
import { OtpInput } from '#/ui/kit/OtpInput'
import { Sheet } from '#/ui/kit/Sheet'

const LENGTH = 6

interface RoomCodeSheetProps {
  open: boolean
  onClose: () => void
  /** Gives what was wrong, or null when it led to a table. */
  onJoin: (code: string) => Promise<TextKey | null>
}

export const RoomCodeSheet = ({ open, onClose, onJoin }: RoomCodeSheetProps) => {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('chess.code')}>
      <RoomCodeForm onClose={onClose} onJoin={onJoin} />
    </Sheet>
  )
}

/** Empty each time the sheet opens. */
function RoomCodeForm({ onClose, onJoin }: Omit<RoomCodeSheetProps, 'open'>) {
  const t = useT()
  const [code, setCode] = useState('')
  const [trouble, setTrouble] = useState<TextKey | null>(null)
  const [busy, setBusy] = useState(false)

  async function join(): Promise<void> {
    // Both the full field and the button lead here, so a second call during a running request is
    // dropped. A code of five digits is never sent.
    if (busy || code.length < LENGTH) return
    setBusy(true)
    setTrouble(null)
    const wrong = await onJoin(code)
    setBusy(false)
    setTrouble(wrong)
    // The code stays in the field after a failure, so the user can correct a single digit.
    if (!wrong) onClose()
  }

  return (
    <div className="flex flex-col items-center gap-4">
      <OtpInput
        value={code}
        length={LENGTH}
        label={t('chess.code.placeholder')}
        error={trouble !== null}
        autoFocus
        onChange={(digits) => {
          setCode(digits)
          // The error was about the former digits.
          setTrouble(null)
        }}
        onComplete={() => void join()}
      />
      <p role="alert" className="small min-h-5 text-danger">
        {trouble && t(trouble)}
      </p>
      <Button variant="primary" size="lg" block loading={busy} disabled={code.length < LENGTH} onClick={() => void join()}>
        {t('chess.code.go')}
      </Button>
    </div>
  )
}
