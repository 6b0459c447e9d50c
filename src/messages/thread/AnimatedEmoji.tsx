import { type ReactNode, useRef, useState } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { Lottie } from '#/ui/kit/pictures/Lottie'
import { useLottieFile } from '#/ui/kit/pictures/lottieFiles'
import { useCameNear } from '#/ui/kit/scrolling/useCameNear'
import { animationOf, useAnimatedEmoji } from './emojiAnimations'

interface BigAnimatedEmojiProps {
  src: string | null | undefined
  char: string
  size: number
}

/** A sticker. It plays once, and again whenever it is pressed. */
export function BigAnimatedEmoji({ src, char, size }: BigAnimatedEmojiProps) {
  const box = useRef<HTMLSpanElement>(null)
  const near = useCameNear(box, 200)
  const data = useLottieFile(near ? src : null)
  const moves = usePerfMode() !== 'lite'
  const [beat, setBeat] = useState(0)
  return (
    <span
      ref={box}
      role="img"
      aria-label={char}
      className="grid shrink-0 place-items-center leading-none"
      style={{ width: size, height: size, fontSize: size * 0.74 }}
      onPointerDown={() => setBeat(beat + 1)}
    >
      {data ? <Lottie data={data} loop={false} autoplay={moves} beat={beat} className="size-full" /> : char}
    </span>
  )
}

function InlineAnimatedEmoji({ src, char }: { src: string; char: string }) {
  const box = useRef<HTMLSpanElement>(null)
  const near = useCameNear(box, 120)
  const moves = usePerfMode() !== 'lite'
  const data = useLottieFile(near && moves ? src : null)
  return (
    <span ref={box} role="img" aria-label={char} className="inline-block size-[1.35em] text-center align-[-0.3em] leading-none">
      {data ? <Lottie data={data} loop={false} renderer="canvas" className="size-full" /> : char}
    </span>
  )
}

/** Renders an emoji that has an animation. The font draws all other emoji. */
export function inlineEmoji(char: string): ReactNode {
  const src = animationOf(char)
  return src && <InlineAnimatedEmoji src={src} char={char} />
}

const MOVING = [104, 76, 62]
const STILL = [54, 44, 36]

/** A message of one to three emoji. They are animated only if all of them have an animation. */
export function BigEmoji({ chars, animated }: { chars: readonly string[]; animated: boolean }) {
  useAnimatedEmoji()
  const sources = animated ? chars.map(animationOf) : []
  const size = chars.length - 1
  if (sources.length && sources.every(Boolean))
    return (
      <span className="flex items-end">
        {chars.map((char, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the emoji
          <BigAnimatedEmoji key={k} src={sources[k]} char={char} size={MOVING[size] ?? 62} />
        ))}
      </span>
    )
  return (
    <span className="block leading-[1.25]" style={{ fontSize: STILL[size] ?? 36 }}>
      {chars.join('')}
    </span>
  )
}
