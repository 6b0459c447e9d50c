import { useEffect, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { perUserMemory } from '#/core/storage/persistedStore'
import { langAndDir } from '#/core/text/langAndDir'
import { clamp } from '#/lib/clamp'
import { isSameFile, withoutSignature } from '#/lib/fileAddress'
import type { ChatMessage, ChatPhoto } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { Photo } from '#/ui/identity/Photo'
import { LinkifiedText } from '#/ui/kit/text/LinkifiedText'
import { NO_PICTURE } from './noPicture'
import { useThreadTools } from './threadTools'

const WIDEST = 168
const TALLEST = 220

/** The photo's size on screen. It is reserved before the photo loads, so that nothing moves. */
function placeOf({ w, h }: ChatPhoto): { width: number; height: number } {
  const ratio = w > 0 && h > 0 ? w / h : 4 / 3
  const width = clamp(TALLEST * ratio, 120, WIDEST)
  return { width, height: Math.min(TALLEST, width / ratio) }
}

/** A photo that was just sent gets the server's address. Until that has loaded, the previous picture stays. */
function useLoadedAddress(src: string): string {
  const [shown, setShown] = useState(src)
  const isSame = isSameFile(src, shown)
  useEffect(() => {
    if (isSame) return
    const image = new Image()
    image.onload = () => setShown(src)
    image.src = src
    return () => {
      image.onload = null
    }
  }, [src, isSame])
  return isSame ? src : shown
}

/** By file: the address from which it has loaded. Some servers sign a new one in each response, so every visit would load the photo again. */
const loaded = perUserMemory(() => new Map<string, string>())

export function PhotoCard({ message, photo }: { message: ChatMessage; photo: ChatPhoto }) {
  const t = useT()
  const caption = message.text
  const { id, social, openPiece } = useThreadTools()
  const place = placeOf(photo)
  const newest = useLoadedAddress(photo.src)
  const [earlier, setEarlier] = useState(() => loaded().get(withoutSignature(photo.src)))
  const handleLoad = ({ naturalWidth: w, naturalHeight: h, src }: HTMLImageElement) => {
    if (/^https?:/.test(src)) loaded().set(withoutSignature(src), src)
    // Some servers don't send the size.
    if (!photo.w && w) useMessages.getState().measurePhoto(id, message.id, { w, h })
  }
  return (
    <span className="block" style={{ width: place.width }}>
      <Photo
        src={earlier ?? newest}
        art={NO_PICTURE}
        alt={caption || t('chat.photo.label')}
        style={{ height: place.height }}
        onLoad={({ currentTarget }) => handleLoad(currentTarget)}
        // Its signature may have expired.
        onError={() => setEarlier(undefined)}
      />
      {caption && (
        <span {...langAndDir(caption)} className="small block px-3.5 pt-2 pb-2.5">
          <LinkifiedText text={caption} onOpen={openPiece} tags={social ? undefined : []} />
        </span>
      )}
    </span>
  )
}
