import { X } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'

export const CloseReels = ({ onClose }: { onClose: () => void }) => (
  <RoundButton
    look="over"
    label={useT()('common.close')}
    className="absolute! start-3.5 top-[calc(var(--kv-safe-top)+12px)] z-4 size-11"
    onClick={onClose}
  >
    <X size={22} />
  </RoundButton>
)
