import { pictureName } from '#/ui/kit/pictures/pictureName'
import './photo.css'

/** Shown if a person has no picture. It is an inline drawing in the theme's colours, so it also works offline. */
export const EmptyFace = ({ label }: { label?: string }) => (
  // biome-ignore lint/a11y/noSvgWithoutTitle: `pictureName` names it
  <svg viewBox="0 0 100 100" preserveAspectRatio="xMidYMid slice" className="empty-face" {...pictureName(label)}>
    <path className="empty-ground" d="M-50-50h200v200H-50z" />
    <circle cx="50" cy="41" r="17" />
    <path d="M15 103c0-25 15-38 35-38s35 13 35 38v50H15z" />
  </svg>
)
