import type { ComponentProps } from 'react'
import { cn } from '../cn'
import './Skeleton.css'

/** A shimmering placeholder for content that is loading. Its size comes from the class or style. */
export const Skeleton = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div {...rest} aria-hidden="true" className={cn('skeleton soft:relative soft:rounded-field', className)} />
)
