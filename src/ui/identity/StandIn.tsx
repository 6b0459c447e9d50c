import { useState } from 'react'
import { EmptyFace } from './EmptyFace'

/** Shows the first of these pictures that can be loaded, or the empty avatar. Fills its box. */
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
