/*
 * Draws six line icons on a shared 24 by 24 grid. Each icon passes its props to `AreaIcon`, which
 * sets size, stroke and accessibility, and adds only its own shapes. Colours come from
 * `currentColor`, so an icon follows the text around it, and fainter parts use opacity instead of
 * a second colour.
 */
import type { SVGProps } from 'react'

interface IconProps extends SVGProps<SVGSVGElement> {
  /** The name for screen readers. Without one, the icon is decoration. */
  title?: string
  /**
   * Scales the strokes too, because the grid stays 24 wide: at 48, the 1.75 stroke is 3.5 px
   * thick.
   */
  size?: number | string
}

/** Drawn in the style of the icon set. */
const AreaIcon = ({ title, size = 24, children, ...rest }: IconProps) => (
  <svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill="none"
    stroke="currentColor"
    strokeWidth="1.75"
    strokeLinecap="round"
    strokeLinejoin="round"
    role={title ? 'img' : undefined}
    aria-label={title}
    aria-hidden={!title || undefined}
    {...rest}
  >
    {children}
  </svg>
)

/**
 * The ring on the ground is open between x 8.4 and 15.6, where the pin stands. Its lowest point
 * and the pin's tip meet at y 21.5.
 */
export const IconAround = (props: IconProps) => (
  <AreaIcon {...props}>
    <path d="M8.4 15.8c-2.4.5-4 1.6-4 2.7 0 1.7 3.4 3 7.6 3s7.6-1.3 7.6-3c0-1.1-1.6-2.2-4-2.7" opacity="0.45" />
    <path d="M12 21.5c-2.6-3.3-6-6.4-6-9.9a6 6 0 0 1 12 0c0 3.5-3.4 6.6-6 9.9z" />
    <circle cx="12" cy="11.4" r="2.4" />
  </AreaIcon>
)
/**
 * The faint line runs from the notch at y 8.6 to the tip at 20.2, so it must move with the
 * outline.
 */
export const IconConnect = (props: IconProps) => (
  <AreaIcon {...props}>
    <path d="M12 8.6C10.9 6.2 9.3 5.3 7.9 5.3c-2 0-3.3 1.7-3.3 3.9 0 4 3.7 7.6 7.4 11 3.7-3.4 7.4-7 7.4-11 0-2.2-1.3-3.9-3.3-3.9-1.4 0-3 .9-4.1 3.3z" />
    <path d="M12 8.6v11.6" opacity="0.35" />
  </AreaIcon>
)
/**
 * One number serves as x and y, which puts the dots on the diagonal, 3.4 apart around the centre.
 */
export const IconGames = (props: IconProps) => (
  <AreaIcon {...props}>
    <rect x="3.5" y="3.5" width="17" height="17" rx="5" />
    {[8.6, 12, 15.4].map((at) => (
      <circle key={at} cx={at} cy={at} r="1.15" fill="currentColor" stroke="none" />
    ))}
  </AreaIcon>
)
export const IconQuiz = (props: IconProps) => (
  <AreaIcon {...props}>
    <path d="M5.7 17.7 4 21l4.1-1.4a8.2 8.2 0 1 0-2.4-1.9z" />
    <circle cx="12.5" cy="12.4" r="2.6" opacity="0.55" />
    <circle cx="12.5" cy="12.4" r="5.2" opacity="0.28" />
  </AreaIcon>
)
/**
 * The wavy line starts at x 3.6 and ends at 20.4, each 0.4 inside the frame.
 */
export const IconMoments = (props: IconProps) => (
  <AreaIcon {...props}>
    <rect x="3.2" y="4.6" width="17.6" height="14.8" rx="4.4" />
    <circle cx="9" cy="10" r="1.9" />
    <path d="M3.6 16.6c2.3-2.9 4.2-4.3 5.9-4.3 2.6 0 3.8 3.8 6 3.8 1.5 0 3.1-1.2 4.9-3.4" />
  </AreaIcon>
)
export const IconProfile = (props: IconProps) => (
  <AreaIcon {...props}>
    <circle cx="12" cy="9.2" r="3.4" />
    <path d="M5.6 19.8a6.6 6.6 0 0 1 12.8 0" />
    <path d="M3.2 12a9 9 0 0 1 3-6.6M20.8 12a9 9 0 0 0-3-6.6" opacity="0.4" />
  </AreaIcon>
)
