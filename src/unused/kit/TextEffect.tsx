import type { ElementType } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { splitText, type TextPiece } from './splitText'
import './TextEffect.css'

interface TextEffectProps {
  children: string
  per?: TextPiece
  preset?: 'fade' | 'slide' | 'blur'
  as?: ElementType
  /** Seconds between two pieces, before the first piece, and for the animation of each piece. */
  stagger?: number
  delay?: number
  duration?: number
  className?: string
}

/** A text that appears piece by piece. */
export function TextEffect({
  children,
  per: wanted = 'word',
  preset = 'fade',
  as: Tag = 'p',
  stagger = 0.035,
  delay = 0,
  duration = 0.4,
  className,
}: TextEffectProps) {
  if (usePrefersReducedMotion()) return <Tag className={className}>{children}</Tag>
  const { per, pieces } = splitText(children, wanted)
  const torn = per === 'char'
  return (
    <Tag className={className}>
      {torn && <span className="sr-only">{children}</span>}
      {pieces.map((piece, k) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the piece
          key={k}
          aria-hidden={torn || undefined}
          className={`text-piece ${per === 'line' ? 'block whitespace-pre-wrap' : 'inline-block whitespace-pre'}`}
          style={{ animationName: `text-${preset}`, animationDelay: `${delay + k * stagger}s`, animationDuration: `${duration}s` }}
        >
          {piece}
        </span>
      ))}
    </Tag>
  )
}
