import type { ComponentProps } from 'react'
import { cn } from '../cn'
import './Rise.css'

/** Its children slide up into place, one after another. */
export const Rise = ({ className, ...rest }: ComponentProps<'div'>) => <div {...rest} className={cn('rise', className)} />
