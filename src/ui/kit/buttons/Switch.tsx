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

/** A switch on its own. In a list, use a `ListRow` with `checked`, which reacts to a tap anywhere on the row. */
export const Switch = ({ checked, onChange, label, tone, disabled }: SwitchProps) => (
  <PlainButton
    role="switch"
    aria-label={label}
    aria-checked={checked}
    disabled={disabled}
    className="hit shrink-0 rounded-full disabled:pointer-events-none disabled:opacity-40"
    feel="select"
    onClick={() => onChange(!checked)}
  >
    <SwitchTrack checked={checked} tone={tone} />
  </PlainButton>
)
