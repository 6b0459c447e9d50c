import { type ComponentProps, useRef, useState } from 'react'
import { usePick } from '#/core/i18n/hooks'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { PRESETS } from '#/ui/kit/animation/confettiPresets'
import { flyTo } from '#/ui/kit/animation/flyTo'
import { Glare } from '#/ui/kit/animation/Glare'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { Button } from '#/ui/kit/buttons/Button'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { Lottie } from '#/ui/kit/pictures/Lottie'
import { scene } from '#/ui/kit/pictures/scene'
import { Rive } from '#/unused/kit/Rive'
import { TextEffect } from '#/unused/kit/TextEffect'
import { TextShimmer } from '#/unused/kit/TextShimmer'
import { Tilt } from '#/unused/kit/Tilt'
import { Example } from './Example'
import { turningSquare } from './turningSquare'

const Go = (props: ComponentProps<typeof Button>) => <Button size="sm" variant="tonal" {...props} />

/** A beating heart in the colours of the theme. */
const HEART = {
  v: '5.7.0', fr: 60, ip: 0, op: 60, w: 100, h: 100, nm: 'heart', ddd: 0, assets: [],
  layers: [
    {
      ddd: 0, ind: 1, ty: 4, nm: 'heart', sr: 1, ao: 0, ip: 0, op: 60, st: 0, bm: 0,
      ks: {
        o: { a: 0, k: 100 }, r: { a: 0, k: 0 }, p: { a: 0, k: [50, 50, 0] }, a: { a: 0, k: [0, 0, 0] },
        s: { a: 1, k: [
          { t: 0, s: [80, 80, 100], o: { x: [0.4], y: [0] }, i: { x: [0.3], y: [1] } },
          { t: 30, s: [110, 110, 100], o: { x: [0.4], y: [0] }, i: { x: [0.3], y: [1] } },
          { t: 60, s: [80, 80, 100] },
        ] },
      },
      shapes: [
        { ty: 'gr', nm: 'group', it: [
          { ty: 'sh', nm: 'path', ks: { a: 0, k: { c: true, v: [[0, 34], [-36, -6], [0, -18], [36, -6]], i: [[0, 0], [0, 22], [-10, -22], [0, -24]], o: [[-14, -10], [0, -24], [10, -22], [0, 22]] } } },
          { ty: 'fl', nm: 'color.brand', c: { a: 0, k: [0, 0, 0, 1] }, o: { a: 0, k: 100 }, r: 1 },
          { ty: 'tr', p: { a: 0, k: [0, 0] }, a: { a: 0, k: [0, 0] }, s: { a: 0, k: [100, 100] }, r: { a: 0, k: 0 }, o: { a: 0, k: 100 } },
        ] },
      ],
    },
  ],
} // biome-ignore format: the data of a file

const SQUARE = turningSquare()

export default function Motion() {
  const pick = usePick()
  const [count, setCount] = useState(1234567)
  const [beat, setBeat] = useState(0)
  const from = useRef<HTMLDivElement>(null)
  const to = useRef<HTMLDivElement>(null)
  const line = pick({ fa: 'هر شب یک آسمان تازه', en: 'A new sky every night' })
  return (
    <>
      <Example title="TextShimmer, TextEffect, SlidingNumber">
        <TextShimmer className="h2">{line}</TextShimmer>
        <TextEffect preset="slide">{line}</TextEffect>
        <TextEffect preset="blur" per="char">
          {line}
        </TextEffect>
        <Go className="h1 h-14" onClick={() => setCount(Math.round(Math.random() * 10 ** (3 + Math.random() * 5)))}>
          <SlidingNumber value={count} />
        </Go>
      </Example>
      <Example title="Tilt, Glare, scene">
        <Tilt>
          <div className="relative w-40 overflow-hidden rounded-card">
            <img src={scene(7)} alt="" />
            <Glare key={beat} duration={4000} />
          </div>
        </Tilt>
      </Example>
      <Example title="flyTo">
        <div className="flex items-center justify-between">
          <div ref={from}>
            <CoinArt size={56} />
          </div>
          <Go onClick={() => flyTo(from.current, to.current, (copy) => copy.append(to.current!.firstElementChild!.cloneNode()))}>flyTo</Go>
          <div ref={to}>
            <CoinArt size={28} />
          </div>
        </div>
      </Example>
      <Example title="celebrate">
        <div className="flex flex-wrap gap-2">
          {(Object.keys(PRESETS) as (keyof typeof PRESETS)[]).map((preset) => (
            <Go key={preset} onClick={({ currentTarget }) => celebrate(preset, { at: currentTarget })}>
              {preset}
            </Go>
          ))}
        </div>
      </Example>
      <Example title="Lottie">
        <div className="flex items-center gap-3">
          <Lottie data={HEART} className="size-20" label="heart" />
          <Lottie data={HEART} className="size-20" renderer="canvas" fps={12} />
          <Lottie data={HEART} className="size-20" loop={false} autoplay={false} beat={beat} />
          <Go onClick={() => setBeat(beat + 1)}>beat</Go>
        </div>
      </Example>
      <Example title="Rive">
        <Rive src={SQUARE} className="size-20" label="square" />
      </Example>
    </>
  )
}
