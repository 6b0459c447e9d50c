import type { ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { cropStyle } from '../framing'
import type { FrameCrop } from '../post'

interface FramedProps {
  /** Width divided by height of the frame. */
  shape: number
  crop?: FrameCrop
  /** How the frame fits into the box around it. */
  fit?: 'cover' | 'contain'
  className?: string
  /** A picture or a video. */
  children: ReactNode
}

/** Shows a picture as its frame crops it, which is also how it is published. Fills the box around it. */
export const Framed = ({ shape, crop, fit = 'cover', className, children }: FramedProps) => (
  <span className="absolute inset-0 grid place-items-center overflow-hidden [container-type:size]">
    <span
      className={cn('block overflow-hidden', className)}
      style={{ width: `${fit === 'cover' ? 'max' : 'min'}(100cqw, 100cqh * ${shape})`, aspectRatio: shape }}
    >
      <span className="block size-full *:block *:size-full *:object-cover *:[object-position:inherit]" style={cropStyle(crop)}>
        {children}
      </span>
    </span>
  </span>
)
