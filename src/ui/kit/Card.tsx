/*
 * Draws a div with a border, passes it whatever else the caller gives, and puts the caller's
 * className last among the classes. With `premium`, a decorative span that screen readers skip
 * follows the children.
 */
import type { ComponentProps } from 'react'
import { cn } from './cn'
import './Card.css'

/** `premium`: a gold border, and a reflection that moves across the card. */
export function Card({ premium = false, className, children, ...rest }: ComponentProps<'div'> & { premium?: boolean }) {
  return (
    <div
      {...rest}
      className={cn(
        'soft:relative soft:rounded-card soft:border soft:bg-surface soft:shadow-elev-1',
        premium ? 'soft:border-gold-metal/55' : 'soft:border-line',
        className,
      )}
    >
      {children}
      {premium && (
        <span aria-hidden="true" className="card-glare">
          <span className="decor" />
        </span>
      )}
    </div>
  )
}
