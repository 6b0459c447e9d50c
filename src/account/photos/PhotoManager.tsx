/*
 * Lets the user add, remove, reorder and replace photos, and choose an avatar. A tap on a source
 * opens the shell's picker or else a hidden file input, whose file goes to `addPhoto` of
 * `usePhotoPick`. That hook reports the photo being checked, an error and the room that is left,
 * from which the slots, hints and disabled buttons follow. Removing and moving go straight to the
 * profile store, whose new list renders the editor again.
 */
import { Camera, Image } from 'lucide-react'
import { type ChangeEvent, useEffect, useRef } from 'react'
import { useT } from '#/core/i18n/hooks'
import type { PhotoSource } from '#/core/media/shellPhoto'
import { withoutSignature } from '#/lib/fileAddress'
import { fnv1a } from '#/lib/fnv1a'
import { scrollIntoSight } from '#/lib/scrollIntoSight'
import { useWalletStore } from '#/rewards/walletStore'
import { warmScreening } from '#/safety/screening/screenMedia'
import { startPhotoEditing } from '../profilePhotos'
import { slotsFor, useProfileStore } from '../profileStore'
import { AvatarRow } from './AvatarRow'
import { PhotoFrame } from './PhotoFrame'
import { PhotoSlot } from './PhotoSlot'
import { PhotoSourceButton } from './PhotoSourceButton'
import { usePhotoPick } from './usePhotoPick'
import { usePhotoReorder } from './usePhotoReorder'

/**
 * The grid draws this many slots whether or not the user has Gold. Those from `slotsFor(gold)` on
 * are locked.
 */
const SLOTS = [0, 1, 2]

interface PhotoManagerProps {
  /** Whether avatars are offered, too. */
  avatars?: boolean
  /** Opens the full list of avatars. */
  onMore?: () => void
  /** Shows the main photo large beside the buttons, so that everything fits a short phone. */
  large?: boolean
}

/** The editor of the user's photos. Changes are saved automatically. */
export function PhotoManager({ avatars = true, onMore, large = false }: PhotoManagerProps) {
  const t = useT()
  const gold = useWalletStore((wallet) => wallet.gold)
  const { photos, verify, setPhotoAt, movePhoto } = useProfileStore()
  const { addPhoto, openInShell, chosen, error, room } = usePhotoPick()
  // `chosen` is set while a photo is being checked, so a second one can't be picked meanwhile.
  const busy = chosen !== null
  // The slot in which the photo being checked appears. With two photos and free room it is index
  // 2, the first empty one. If the new photo replaces the main one, it is 0.
  const newIndex = room === 'replaces' ? 0 : photos.length
  const grid = useRef<HTMLDivElement>(null)
  const gallery = useRef<HTMLInputElement>(null)
  const camera = useRef<HTMLInputElement>(null)
  // Passed as the effect itself, so a function that `startPhotoEditing` returns would run as the
  // cleanup when the editor goes away.
  useEffect(startPhotoEditing, [])
  const dragOf = usePhotoReorder(grid, photos.length, movePhoto)

  // Screening is warmed up before the picker opens, so the time that the user spends choosing can
  // be used for it.
  function openSource(source: PhotoSource) {
    warmScreening()
    // A false result means that the shell didn't take over, and the hidden input does. The click
    // has to happen within the tap, because browsers open a file picker only in response to a
    // user's action.
    if (!openInShell(source)) (source === 'camera' ? camera : gallery).current?.click()
  }
  function handleFile({ target }: ChangeEvent<HTMLInputElement>) {
    // Has to be read before `value` is cleared, as that empties the input's file list too.
    const file = target.files?.[0]
    // Allows choosing the same file again.
    target.value = ''
    // There is no file if the input was left without a choice.
    if (file) void addPhoto(file)
  }

  // `free` is null so that `??` falls through to each button's own text. In the other two cases,
  // both buttons show the same hint.
  const hint = { free: null, replaces: 'me.photo.replaces', full: 'me.photo.noRoom' } as const
  // Built once and placed in one of two spots: beside the main photo if `large`, otherwise in two
  // columns below the grid.
  const sources = (
    <>
      <PhotoSourceButton
        icon={<Image size={19} />}
        title={t('me.photo.pick')}
        sub={t(hint[room] ?? 'me.photo.pick.sub')}
        disabled={busy || room === 'full'}
        onClick={() => openSource('gallery')}
      />
      <PhotoSourceButton
        icon={<Camera size={19} />}
        title={t('me.photo.camera')}
        sub={t(hint[room] ?? 'me.photo.camera.sub')}
        disabled={busy || room === 'full'}
        onClick={() => openSource('camera')}
      />
    </>
  )
  // In the large layout, the grid appears from the second photo on, because `PhotoFrame` already
  // shows a single one and offers its removal.
  return (
    // The second tap of a double tap would otherwise remove the next photo, which has moved up.
    <div data-pays={photos.map((photo) => fnv1a(withoutSignature(photo))).join(' ')} className="flex flex-col gap-4">
      <input ref={gallery} hidden type="file" accept="image/*" onChange={handleFile} />
      <input ref={camera} hidden type="file" accept="image/*" capture="user" onChange={handleFile} />
      {large && (
        <div className="flex gap-3">
          <PhotoFrame chosen={chosen} onPick={() => openSource('gallery')} onRemove={() => setPhotoAt(0, null, gold)} />
          <div className="flex min-w-0 flex-1 flex-col gap-2.5 *:flex-1">{sources}</div>
        </div>
      )}
      {verify.state === 'verified' && photos.length > 0 && <p className="small text-pretty text-ink-muted">{t('me.photo.verified')}</p>}
      {error && (
        <p ref={scrollIntoSight} role="alert" className="small scroll-mb-8 text-pretty text-danger">
          {error}
        </p>
      )}
      {(!large || photos.length > 1) && (
        <div>
          <div ref={grid} className="grid grid-cols-3 gap-2">
            {SLOTS.map((index) => (
              <PhotoSlot
                key={index}
                index={index}
                src={photos[index]}
                chosen={index === newIndex ? chosen : null}
                locked={index >= slotsFor(gold)}
                busy={busy}
                drag={photos.length > 1 ? dragOf(index) : undefined}
                onPick={() => openSource('gallery')}
                onRemove={() => setPhotoAt(index, null, gold)}
                onMain={() => movePhoto(index, 0)}
              />
            ))}
          </div>
          {photos.length > 1 && <p className="tiny mt-2 text-ink-muted">{t('me.photo.reorder')}</p>}
          <p className="tiny mt-2 text-ink-muted">{t(gold ? 'me.photo.gold.seen' : 'me.photo.gold.note')}</p>
        </div>
      )}
      {!large && <div className="grid grid-cols-2 gap-2.5">{sources}</div>}
      {avatars && <AvatarRow onMore={onMore} />}
    </div>
  )
}
