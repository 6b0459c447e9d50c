/*
 * Shows one post in two stages, picking and making, both working on the same store. Files from the
 * hidden input and from a shared level image take the same path: `takeFiles` adds them through
 * `picks` and hands the result to `finishPick`. Screening follows the items and supplies both the
 * item to bring into view and the verdicts that `publish` gets. An editor, a preview or the
 * discard question lies on top, as `sheet` in the store says. Going back, a sanction and a
 * successful publish share one way out, `leave`.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useStore } from 'zustand'
import { useMePerson } from '#/account/ownIdentity'
import { useSanctionGuard } from '#/core/access/sanctionSheet'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { takeLevelShareImage } from '#/rewards/level/levelShareImage'
import { useBackClose } from '#/ui/navigation/backStack'
import { useLeaveTo } from '#/ui/navigation/useLeaveTo'
import { ComposePreview } from './ComposePreview'
import { knownSound } from './composeView'
import { hasContent } from './composition'
import { DiscardSheet } from './DiscardSheet'
import { MakeStage } from './MakeStage'
import { MediaEditor } from './MediaEditor'
import { frameShape } from './mediaItem'
import { PickStage } from './PickStage'
import { useMediaPicks } from './useMediaPicks'
import { useNewComposeView } from './useNewComposeView'
import { useScreening } from './useScreening'
import './compose.css'

/** Loaded in advance, because it has to show what happens to the post even if the network fails before. */
const loadPill = () => void import('./UploadPill').catch(() => {})

/** Creates a post: first its pictures, then the text and everything else. `composeView` has its state. */
export function ComposeScreen() {
  const t = useT()
  const me = useMePerson()
  // Passed as an initialiser, so the image is taken when the screen mounts and the same value
  // serves the later renders.
  const [given] = useState(takeLevelShareImage)
  const [query] = useSearchParams()
  const view = useNewComposeView(() => ({ caption: given?.caption ?? '', sound: knownSound(query.get('sound')) }))
  const { post, stage, status, sheet, addItem, finishPick, finishEdit } = useStore(view)
  const { items } = post
  const { input, ...picks } = useMediaPicks(items.length, addItem)
  const screening = useScreening(items)
  const leave = useLeaveTo('/explore')
  const barred = useSanctionGuard('post', leave)
  // If posting is barred already, this guard gets null in place of 'media'. The hook itself still
  // has to run in each render.
  useSanctionGuard(barred ? null : 'media', leave)
  useEffect(loadPill, [])

  const takeFiles = async (files: readonly Blob[]) => finishPick(await picks.addFiles(files))
  // An effect event sees the current `takeFiles` without being a dependency, so the effect below
  // can run on mount alone. Without a shared image it does nothing.
  const addSharedFile = useEffectEvent(() => void (given && takeFiles(given.files)))
  useEffect(() => addSharedFile(), [])

  // An item that breaks the rules or is damaged is brought into view once. After that, the user can look at any item.
  const blocked = (screening.blocked ?? screening.damaged)?.id
  // Depends on the id and not on the item, so a new object for the same item doesn't move the view
  // again.
  useEffect(() => {
    if (blocked) view.setState(({ post }) => ({ post: { ...post, current: post.items.findIndex(({ id }) => id === blocked) } }))
  }, [blocked, view])

  function handleBack(): void {
    // While the post is being published, going back must not change the stage or leave.
    if (status !== 'open') return
    if (stage === 'make') view.setState({ stage: 'pick' })
    else if (hasContent(post)) view.setState({ sheet: { kind: 'discard' } })
    else leave()
  }
  // With an empty post on the first stage there is nothing to step back to or ask about, so back
  // isn't intercepted.
  useBackClose(stage === 'make' || hasContent(post), handleBack)

  function removeItem(index: number): void {
    picks.setError(null)
    view.getState().removeItem(index)
  }

  async function handlePublish(): Promise<void> {
    // Resolves to a translation key if it fails. The screen then stays open with the message, and
    // the post can be tried again.
    const failure = await view.getState().publish(me, screening.verdicts)
    haptic(failure ? 'error' : 'success')
    if (failure) picks.setError(t(failure))
    else leave()
  }

  // The discard sheet has no `item`, and an item may be gone from the list. In both cases neither
  // the editor nor the preview is shown.
  const covering = sheet && 'item' in sheet && items.find(({ id }) => id === sheet.item)
  const shape = covering ? frameShape(covering, items.length === 1) : 1
  const closeSheet = () => view.setState({ sheet: null })
  return (
    <>
      {/* Changes made while the pictures are being cropped wouldn't be published. */}
      <div data-fresh={stage} className="contents" inert={status !== 'open'}>
        {stage === 'pick' ? (
          <PickStage view={view} picks={picks} onClose={handleBack} onRemove={removeItem} />
        ) : (
          <MakeStage view={view} picks={picks} screening={screening} onBack={handleBack} onRemove={removeItem} onPublish={handlePublish} />
        )}
      </div>
      <input
        ref={input}
        type="file"
        accept="image/*,video/*"
        multiple
        hidden
        onChange={({ currentTarget }) => {
          // Copied before the reset, because clearing the input also empties its live file list.
          const files = [...(currentTarget.files ?? [])]
          // Without this, choosing the same file again would fire no change event.
          currentTarget.value = ''
          void takeFiles(files)
        }}
      />
      {covering && sheet.kind === 'editor' && <MediaEditor media={covering} shape={shape} onDone={finishEdit} onClose={closeSheet} />}
      {covering && sheet.kind === 'preview' && (
        <ComposePreview media={covering} shape={shape} author={me} post={post} onClose={closeSheet} />
      )}
      <DiscardSheet view={view} onLeave={leave} />
    </>
  )
}
