import { useState } from 'react'
import { EmptyFace } from './EmptyFace'

interface FaceProps {
  src?: string | null
  /** The address of a drawn face. */
  avatar?: string | null
  name?: string
}

/** The photo, else the drawn face, else the empty one. Covers its box. */
export function Face({ src, avatar, name = '' }: FaceProps) {
  const [failed, setFailed] = useState<readonly string[]>([])
  const picture = [src, avatar].find((address) => address && !failed.includes(address))
  if (!picture) return <EmptyFace label={name} />
  return (
    <img
      src={picture}
      alt={name}
      loading="lazy"
      decoding="async"
      draggable={false}
      className="absolute inset-0 size-full object-cover"
      onError={() => setFailed([...failed, picture])}
    />
  )
}
