import { Check } from 'lucide-react'
import { haptic } from '#/core/device/haptics'

interface ReasonRowProps {
  label: string
  checked: boolean
  onToggle: () => void
}

/** A reason with a checkbox, for a `ListGroup`. Several reasons can be chosen. */
export const ReasonRow = ({ label, checked, onToggle }: ReasonRowProps) => (
  <label className="flex min-h-12.5 cursor-pointer items-center gap-3 px-4 py-2 has-focus-visible:outline-2 has-focus-visible:-outline-offset-2 has-focus-visible:outline-brand">
    <span className="h3 flex-1">{label}</span>
    <input
      type="checkbox"
      className="peer sr-only"
      checked={checked}
      onChange={() => {
        haptic('select')
        onToggle()
      }}
    />
    <span
      aria-hidden="true"
      className="grid size-6 shrink-0 place-items-center rounded-[8px] border-2 border-line-strong text-transparent transition duration-200 ease-kv peer-checked:border-brand peer-checked:bg-brand peer-checked:text-on-brand"
    >
      <Check size={15} strokeWidth={3.25} />
    </span>
  </label>
)
