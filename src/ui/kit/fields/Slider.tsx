import { type SliderLook, SliderTrack } from './SliderTrack'

interface SliderProps extends SliderLook {
  value: number
  /** Called when the finger is lifted, and at each step with the keyboard. */
  onChange: (value: number) => void
  label: string
  /** Where the value is shown: in a bubble above the thumb, or on the thumb. */
  readout?: 'bubble' | 'thumb'
}

export function Slider({ value, onChange, label, readout = 'bubble', ...look }: SliderProps) {
  return (
    <SliderTrack
      {...look}
      readout={readout}
      handles={[{ name: 'value', label }]}
      values={[value]}
      move={(_, moved) => [moved]}
      onCommit={([chosen]) => onChange(chosen!)}
    />
  )
}
