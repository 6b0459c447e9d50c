import { useState } from 'react'
import { useNum, usePick } from '#/core/i18n/hooks'
import { RangeSlider } from '#/ui/kit/fields/RangeSlider'
import { Slider } from '#/ui/kit/fields/Slider'
import { linearScale, logScale } from '#/ui/kit/fields/sliderScale'
import { Wheel } from '#/ui/kit/fields/Wheel'
import { Example } from './Example'

const AGES = linearScale(18, 80)

export default function Pickers() {
  const pick = usePick()
  const num = useNum()
  const [age, setAge] = useState(34)
  const [distance, setDistance] = useState(20)
  const [span, setSpan] = useState([24, 38])
  const [day, setDay] = useState(12)
  const years = (value: number) => pick({ fa: `${num(value)} سال`, en: `${num(value)} years` })
  return (
    <>
      <Example title="Slider" note="linear with marks; logarithmic, read on the thumb">
        <Slider
          label="age"
          value={age}
          onChange={setAge}
          scale={AGES}
          format={years}
          marks={[18, 30, 50, 80].map((value) => ({ value, label: num(value) }))}
        />
        <Slider
          label="distance"
          value={distance}
          onChange={setDistance}
          scale={logScale(1, 1000)}
          format={(value) => num(Math.round(value))}
          readout="thumb"
        />
      </Example>
      <Example title="RangeSlider">
        <RangeSlider labels={['from', 'to']} from={span[0]!} to={span[1]!} onChange={(low, high) => setSpan([low, high])} scale={AGES} />
      </Example>
      <Example title="Wheel" note="two days are disabled">
        <Wheel
          label="day"
          value={day}
          onChange={setDay}
          suffix={pick({ fa: 'دی', en: 'Dec' })}
          items={Array.from({ length: 31 }, (_, k) => ({ value: k + 1, label: num(k + 1), disabled: k === 13 || k === 14 }))}
        />
      </Example>
    </>
  )
}
