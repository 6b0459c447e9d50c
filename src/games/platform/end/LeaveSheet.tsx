import { LogOut } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { Button } from '#/ui/kit/buttons/Button'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'

interface LeaveWay {
  label: string
  /** The user loses the game by leaving this way. */
  loses?: boolean
  /** Resolves when the user can leave. The sheet stays open until then. */
  onClick: () => Promise<unknown>
}

interface LeaveSheetProps {
  open: boolean
  onClose: () => void
  title: string
  text?: ReactNode
  /** The label of the large button, which returns to the table. */
  stay: string
  /** The ways to leave, the mildest first. */
  ways: readonly LeaveWay[]
  /** Replaces the picture of a door. */
  icon?: ReactNode
}

/** Asks the user to confirm before they leave or give up a game. In every game, the first button means staying. */
export function LeaveSheet({ open, onClose, title, text, stay, ways, icon }: LeaveSheetProps) {
  const [going, setGoing] = useState<string | null>(null)

  async function handleLeave({ label, loses, onClick }: LeaveWay): Promise<void> {
    if (loses) haptic('warning')
    setGoing(label)
    await onClick().finally(() => setGoing(null))
    onClose()
  }

  return (
    <Sheet open={open} onClose={() => going || onClose()} title={title} header={null}>
      <div className="flex flex-col items-center gap-2 pt-1 text-center">
        <IconTile className="mb-1 size-16 rounded-full [@media(max-height:420px)]:hidden">
          {icon ?? <LogOut size={28} className="mirror" />}
        </IconTile>
        <h2 className="h2">{title}</h2>
        {text && <p className="text-ink-muted">{text}</p>}
        <div className="mt-4 flex w-full flex-col gap-2.5">
          <Button variant="primary" size="lg" block disabled={going !== null} onClick={onClose}>
            {stay}
          </Button>
          {ways.map((way) => (
            <Button
              key={way.label}
              variant={way.loses ? 'danger' : 'secondary'}
              size="lg"
              block
              loading={going === way.label}
              disabled={going !== null && going !== way.label}
              onClick={() => handleLeave(way)}
            >
              {way.label}
            </Button>
          ))}
        </div>
      </div>
    </Sheet>
  )
}
