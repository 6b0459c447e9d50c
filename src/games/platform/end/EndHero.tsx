import type { CSSProperties } from 'react'
import { langAndDir } from '#/core/text/langAndDir'
import { TOY_ART } from '#/rewards/toys'
import { Avatar } from '#/ui/identity/Avatar'
import './end.css'

interface EndFaceProps {
  src?: string | null
  fallback?: string | null
  /** The colour of the ring, which is the seat's. */
  color?: string
  /** For the winner. */
  crown?: boolean
  /** The player's name, unless it is the user. */
  name?: string
}

/** A player's face as the main picture of an end screen. */
export const EndAvatar = ({ src, fallback, color = 'var(--kv-brand)', crown = false, name }: EndFaceProps) => (
  <>
    {crown && <img src={TOY_ART.crown} alt="" width={116} height={116} draggable={false} className="end-crown object-contain" />}
    <span className="end-face" style={{ '--seat': color } as CSSProperties}>
      <span className="block rounded-full border-4 border-bg">
        <Avatar src={src} fallback={fallback} size={104} eager className="block" />
      </span>
    </span>
    {name && (
      <b {...langAndDir(name)} className="end-name" style={{ '--seat': color } as CSSProperties}>
        {name}
      </b>
    )}
  </>
)

/** An object from `/toys` as the main picture of an end screen. */
export const EndToy = ({ src, size = 168 }: { src: string; size?: number }) => (
  <img src={src} alt="" width={size} height={size} draggable={false} className="end-toy object-contain" />
)
