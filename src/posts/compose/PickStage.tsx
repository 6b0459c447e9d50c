import { RefreshCw, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { keepBottomClear } from '#/ui/kit/alertStore'
import { cn } from '#/ui/kit/cn'
import { RoundButton } from '#/ui/kit/RoundButton'
import { type CameraHandle, type CameraPhase, CameraView } from './CameraView'
import type { ComposeDraft } from './draftsStore'
import { GalleryPullHandle } from './GalleryPullHandle'
import { MediaRollSheet } from './MediaRollSheet'
import type { MediaItem } from './mediaItem'
import { rollState } from './mediaRoll'
import type { useMediaPicks } from './useMediaPicks'

interface PickStageProps {
  picks: Omit<ReturnType<typeof useMediaPicks>, 'input'>
  items: readonly MediaItem[]
  drafts: readonly ComposeDraft[]
  /** Says what is missing in the opened draft. */
  notice: TextKey | null
  onClose: () => void
  /** Receives the number of items that were added. */
  onTaken: (count: number) => void
  onShot: (picture: string) => void
  onDraft: (draft: ComposeDraft) => void
  onDeleteDraft: (id: string) => void
  onShow: (index: number) => void
  onRemove: (index: number) => void
  onContinue: () => void
}

/** The camera, covered by a sheet with the photos and videos on the phone. */
export function PickStage({ picks, items, drafts, notice, onClose, onTaken, onShot, ...on }: PickStageProps) {
  const t = useT()
  const { busy, error, room } = picks
  const camera = useRef<CameraHandle>(null)
  const [phase, setPhase] = useState<CameraPhase>('starting')
  const [sheet, setSheet] = useState(true)
  const live = phase === 'live'
  useEffect(keepBottomClear, [])

  function shoot(): void {
    if (!room) haptic('warning')
    const picture = room > 0 && camera.current?.shoot()
    if (picture) onShot(picture)
  }

  return (
    <div data-theme="dark" className="absolute inset-0 overflow-hidden bg-bg text-ink">
      <CameraView ref={camera} onPhase={setPhase} covered={sheet} />
      <header className="absolute inset-x-0 top-[var(--kv-safe-top)] flex flex-col items-start gap-3 p-3">
        {/* Hidden while the sheet is open. Behind it, the button would seem to do nothing. */}
        {!sheet && (
          <RoundButton look="over" size="sm" label={t('common.close')} onClick={onClose}>
            <X size={20} />
          </RoundButton>
        )}
        {(error || notice) && (
          <p role="alert" className="small over-photo w-full rounded-field px-4 py-3">
            {error ?? t(notice!)}
          </p>
        )}
      </header>
      {!sheet && (
        <>
          <div
            className={cn(
              'absolute inset-x-0 bottom-[calc(104px+var(--kv-safe-bottom))] flex items-center justify-center gap-9',
              // In landscape, a phone has room for the explanation or for the buttons, not for both.
              !live && '[@media(max-height:520px)]:hidden',
            )}
          >
            <RoundButton look="over" label={t('compose.cam.flip')} disabled={!live} onClick={() => camera.current?.flip()}>
              <RefreshCw size={22} />
            </RoundButton>
            <button
              type="button"
              aria-label={t('compose.cam.shoot')}
              disabled={!live || busy}
              className="grid size-20 place-items-center rounded-full border-4 border-white transition-transform active:scale-92 disabled:opacity-45"
              onClick={shoot}
            >
              <span className="size-15.5 rounded-full bg-white" />
            </button>
            <span className="size-14" />
          </div>
          <GalleryPullHandle covers={(rollState.items ?? []).slice(0, 3).map(({ thumb }) => thumb)} onOpen={() => setSheet(true)} />
        </>
      )}
      <MediaRollSheet
        open={sheet}
        onClose={() => setSheet(false)}
        onLeave={onClose}
        busy={busy}
        error={error}
        notice={notice && t(notice)}
        drafts={drafts}
        picked={items}
        room={room}
        onCamera={() => setSheet(false)}
        onGallery={async () => onTaken(await picks.openGallery())}
        onRollPick={async (chosen) => onTaken(await picks.takeFromRoll(chosen))}
        onDraft={on.onDraft}
        onDeleteDraft={on.onDeleteDraft}
        onPicked={on.onShow}
        onRemovePicked={on.onRemove}
        onContinue={on.onContinue}
      />
    </div>
  )
}
