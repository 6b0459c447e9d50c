/*
 * Draws the details step of a new post: the media strip, caption, tagged people, place and poll,
 * with the publish button in the footer. The post and its status live in the `view` store. The
 * sections get plain values from it and hand back partial changes, which all pass through
 * `onChange`. Whether the post can be published is worked out anew on each render from the picks,
 * the status, the screening and the checks of caption and poll, so no flag has to be kept in step.
 */
import { Eye } from 'lucide-react'
import { useStore } from 'zustand'
import { useDigits, useT } from '#/core/i18n/hooks'
import { useWordsCheck } from '#/core/rules/useWordsCheck'
import { useCheckingText } from '#/safety/screening/useCheckingText'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { BlockedWordsNote } from '#/ui/kit/fields/BlockedWordsNote'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { Screen } from '#/ui/kit/screens/Screen'
import { CaptionField, captionRoom } from './CaptionField'
import type { ComposeView } from './composeView'
import { type Composition, placeAt } from './composition'
import { MediaStrip } from './MediaStrip'
import { PlaceSection } from './PlaceSection'
import { PollSection } from './PollSection'
import { pollError } from './poll'
import { TagPeopleSection } from './TagPeopleSection'
import type { useMediaPicks } from './useMediaPicks'
import type { useScreening } from './useScreening'

/** From here on, the number of remaining characters is shown. */
const LITTLE_ROOM = 55

interface MakeStageProps {
  view: ComposeView
  picks: Pick<ReturnType<typeof useMediaPicks>, 'busy' | 'error' | 'setError'>
  screening: ReturnType<typeof useScreening>
  /**
   * Called for the screen's back action and also when the strip asks for more media, so both lead
   * to the same place.
   */
  onBack: () => void
  onRemove: (index: number) => void
  onPublish: () => void
}

/** The second step: the pictures, with the text and all other details. */
export function MakeStage({ view, picks, screening, onBack, onRemove, onPublish }: MakeStageProps) {
  const t = useT()
  const digits = useDigits()
  const { post, status, change, showItem } = useStore(view)
  const { items, current, caption, tags, place, poll } = post
  // Reading picked files and any store status other than 'open' count alike: the publish button
  // shows as loading and can't be pressed.
  const busy = picks.busy || status !== 'open'
  // Edits go through here so that an old error from picking files disappears with the next change,
  // even if that only shows another item. Trouble from the screening isn't touched by this.
  const onChange = (changes: Partial<Composition>) => {
    picks.setError(null)
    change(changes)
  }
  const words = useWordsCheck(caption, 'caption')
  // Compared strictly with `LITTLE_ROOM`: with 55 left there is no counter yet, with 54 it
  // appears.
  const room = captionRoom(caption)
  const checking = useCheckingText('compose.checking')
  // `blocked` matters only together with `trouble`. Trouble without it removes the publish button
  // from the footer, while a blocked post keeps the button, disabled, because `ready` requires
  // that there is no trouble.
  const { blocked, error: trouble, pending, retry } = screening
  const ready = items.length > 0 && !busy && !trouble && !pending && !words.blocked && !pollError(poll)

  // The status paragraph stays in the page even when it is empty, because screen readers announce
  // text reliably only when it is put into a live region that already exists. Trouble takes
  // precedence over both the pick error and the text about the running check.
  return (
    <Screen
      onBack={onBack}
      header={<Steps />}
      footer={
        <>
          {(trouble || picks.error) && (
            <p role="alert" className="small pb-2.5 text-center text-danger">
              {trouble ? t(trouble) : picks.error}
            </p>
          )}
          {/* The running check that the button is waiting for. */}
          <p role="status" className="small text-center text-ink-muted not-empty:pb-2.5">
            {pending && !trouble && t(checking)}
          </p>
          {retry && (
            <Button variant="tonal" size="lg" block onClick={retry}>
              {t('upload.retry')}
            </Button>
          )}
          {(!trouble || blocked) && (
            <Button variant="primary" size="lg" block loading={busy} disabled={!ready} onClick={onPublish}>
              {t('compose.send')}
            </Button>
          )}
        </>
      }
    >
      <MediaStrip
        items={items}
        current={current}
        screening={screening}
        onShow={(index) => onChange({ current: index })}
        onEdit={() => showItem('editor')}
        onMore={onBack}
        onRemove={onRemove}
      />
      <CaptionField value={caption} placeholder={t('compose.caption.ph')} onChange={(text) => onChange({ caption: text })}>
        <span className="flex items-center justify-between">
          <PlainButton className="hit small flex items-center gap-1.5 font-bold text-brand" onClick={() => showItem('preview')}>
            <Eye size={16} />
            {t('compose.preview.open')}
          </PlainButton>
          {room < LITTLE_ROOM && <span className="tiny text-ink-muted">{digits(room)}</span>}
        </span>
      </CaptionField>
      <BlockedWordsNote check={words} />
      <ListGroup>
        <TagPeopleSection tags={tags} onTags={(people) => onChange({ tags: people })} />
        <PlaceSection place={place?.name} onCity={(city) => onChange({ place: city ? placeAt(city) : undefined })} />
        <PollSection poll={poll} onPoll={(next) => onChange({ poll: next })} />
      </ListGroup>
    </Screen>
  )
}

/**
 * Both bars are filled because this is the last of the two steps. They say nothing to a screen
 * reader, so they are hidden from it.
 */
const Steps = () => (
  <span aria-hidden="true" className="flex justify-center gap-1.5">
    <span className="h-1 w-5 rounded-full bg-brand" />
    <span className="h-1 w-5 rounded-full bg-brand" />
  </span>
)
