import { useState } from 'react'
import { EmptyFace } from './EmptyFace'

/** The first of these pictures that loads, else the empty face. Covers its box. */
export function StandIn({ pictures, name = '' }: { pictures: readonly (string | null | undefined)[]; name?: string }) {
  const [failed, setFailed] = useState<readonly string[]>([])
  const picture = pictures.find((address) => address && !failed.includes(address))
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
