import { RefreshCw, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { newId } from '#/lib/newId'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { cn } from '#/ui/kit/cn'
import { keepBottomClear } from '#/ui/kit/notices/alertStore'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { type CameraHandle, type CameraPhase, CameraView } from './CameraView'
import type { ComposeView } from './composeView'
import { hasContent } from './composition'
import { discardDraft, useDraftsStore } from './draftsStore'
import { GalleryPullHandle } from './GalleryPullHandle'
import { MediaRollSheet } from './MediaRollSheet'
import { rollState } from './mediaRoll'
import type { useMediaPicks } from './useMediaPicks'

interface PickStageProps {
  view: ComposeView
  picks: Omit<ReturnType<typeof useMediaPicks>, 'input'>
  onClose: () => void
  onRemove: (index: number) => void
}

/** The camera, covered by a sheet with the photos and videos on the phone. */
export function PickStage({ view, picks, onClose, onRemove }: PickStageProps) {
  const t = useT()
  const { post, notice, change, addItem, finishPick, openDraft } = useStore(view)
  const drafts = useDraftsStore((kept) => kept.drafts)
  const [ask, question] = useConfirm()
  const { busy, error, room } = picks
  const camera = useRef<CameraHandle>(null)
  const [phase, setPhase] = useState<CameraPhase>('starting')
  const [sheet, setSheet] = useState(true)
  const live = phase === 'live'
  useEffect(keepBottomClear, [])

  function takePhoto(): void {
    if (!room) haptic('warning')
    const picture = room > 0 && camera.current?.shoot()
    if (!picture) return
    addItem({ id: newId(), kind: 'photo', cover: picture })
    finishPick(1)
  }

  async function deleteDraft(id: string): Promise<void> {
    const sure = { title: t('compose.draft.delete'), text: t('compose.draft.deleteWhat'), confirm: t('compose.draft.deleteYes') }
    if (await ask({ ...sure, danger: true })) discardDraft(id)
  }

  return (
    <>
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
              <PlainButton
                aria-label={t('compose.cam.shoot')}
                disabled={!live || busy}
                className="grid size-20 place-items-center rounded-full border-4 border-white transition-transform active:scale-92 disabled:opacity-45"
                onClick={takePhoto}
              >
                <span className="size-15.5 rounded-full bg-white" />
              </PlainButton>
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
          // Opening a draft would replace everything, so none is offered while there is unsaved work.
          drafts={hasContent(post) ? [] : drafts}
          picked={post.items}
          room={room}
          onCamera={() => setSheet(false)}
          onGallery={async () => finishPick(await picks.openGallery())}
          onRollPick={async (chosen) => finishPick(await picks.addFromRoll(chosen))}
          onDraft={openDraft}
          onDeleteDraft={deleteDraft}
          onPicked={(index) => {
            change({ current: index })
            view.setState({ stage: 'make' })
          }}
          onRemovePicked={onRemove}
          onContinue={() => view.setState({ stage: 'make' })}
        />
      </div>
      {question}
    </>
  )
}
