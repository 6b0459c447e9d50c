import { type SliderLook, SliderTrack } from './SliderTrack'

interface RangeSliderProps extends SliderLook {
  from: number
  to: number
  /** Called when the user releases a thumb, and for each step with the keyboard. */
  onChange: (from: number, to: number) => void
  labels: readonly [from: string, to: string]
}

/** A slider for a range. A thumb pushes the other one when they meet. */
export function RangeSlider({ from, to, onChange, labels, ...look }: RangeSliderProps) {
  return (
    <SliderTrack
      {...look}
      readout="thumb"
      handles={[
        { name: 'from', label: labels[0] },
        { name: 'to', label: labels[1] },
      ]}
      values={[from, to]}
      move={(handle, moved, [low, high]) => (handle === 0 ? [moved, Math.max(moved, high!)] : [Math.min(low!, moved), moved])}
      onCommit={([low, high]) => onChange(low!, high!)}
    />
  )
}
