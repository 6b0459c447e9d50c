import type { CSSProperties } from 'react'
import { TOY_ART } from '#/rewards/toys'
import { Avatar } from '#/ui/identity/Avatar'
import { asWritten } from '#/ui/text/asWritten'
import './end.css'

interface EndFaceProps {
  src?: string | null
  fallback?: string | null
  /** Of the ring: the seat's colour. */
  color?: string
  /** For whoever has won. */
  crown?: boolean
  /** Whose face it is, when it isn't the person's own. */
  name?: string
}

/** The hero of an end is a person. */
export const EndFace = ({ src, fallback, color = 'var(--kv-brand)', crown = false, name }: EndFaceProps) => (
  <>
    {crown && <img src={TOY_ART.crown} alt="" width={116} height={116} draggable={false} className="end-crown object-contain" />}
    <span className="end-face" style={{ '--seat': color } as CSSProperties}>
      <span className="block rounded-full border-4 border-bg">
        <Avatar src={src} fallback={fallback} size={104} eager className="block" />
      </span>
    </span>
    {name && (
      <b className="end-name" style={{ '--seat': color } as CSSProperties}>
        <bdi {...asWritten(name)}>{name}</bdi>
      </b>
    )}
  </>
)

/** The hero of an end is a thing: one of `/toys`. */
export const EndToy = ({ src, size = 168 }: { src: string; size?: number }) => (
  <img src={src} alt="" width={size} height={size} draggable={false} className="end-toy object-contain" />
)
