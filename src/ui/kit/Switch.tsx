import { haptic } from '#/core/device/haptics'
import { PlainButton } from './PlainButton'
import { SwitchTrack } from './SwitchTrack'

interface SwitchProps {
  checked: boolean
  onChange: (checked: boolean) => void
  label: string
  /** A CSS colour. */
  tone?: string
  disabled?: boolean
}

/** On its own. In a list, a `ListRow` with `checked` switches wherever it is touched. */
export const Switch = ({ checked, onChange, label, tone, disabled }: SwitchProps) => (
  <PlainButton
    role="switch"
    aria-label={label}
    aria-checked={checked}
    disabled={disabled}
    className="hit shrink-0 rounded-full disabled:pointer-events-none disabled:opacity-40"
    onClick={() => {
      haptic('select')
      onChange(!checked)
    }}
  >
    <SwitchTrack checked={checked} tone={tone} />
  </PlainButton>
)
