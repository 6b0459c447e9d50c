import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { onBackground } from '#/lib/foreground'
import { SECOND } from '#/lib/time'
import { warmScreening } from '#/safety/screening/screenMedia'
import { type ComposeView, createComposeView } from './composeView'
import { type Composition, hasContent } from './composition'
import { discardDraft, useDraftsStore } from './draftsStore'
import { resetRollState } from './mediaRoll'

const SAVE_AFTER_MS = 3 * SECOND

/** Saves the post after each change, because Android may end the app in front of the user. Returns a function that stops this. */
function saveChanges(view: ComposeView): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasNewItems = false
  const stop = view.subscribe(({ post, saveMeanwhile }, before) => {
    if (post === before.post) return
    hasNewItems ||= post.items.some(({ id }) => !before.post.items.some((item) => item.id === id))
    clearTimeout(timer)
    timer = setTimeout(() => {
      void saveMeanwhile(hasNewItems)
      hasNewItems = false
    }, SAVE_AFTER_MS)
  })
  return () => {
    clearTimeout(timer)
    stop()
  }
}

/** Creates the view of a new post, and keeps its draft in step. */
export function useNewComposeView(start: () => Partial<Composition>): ComposeView {
  const [view] = useState(() => createComposeView(start()))
  useEffect(() => onBackground(() => view.getState().putAside()), [view])
  useEffect(() => saveChanges(view), [view])
  useEffect(() => {
    void useDraftsStore.getState().load()
    warmScreening()
    return () => {
      void view.getState().close()
      resetRollState()
    }
  }, [view])

  // If the user has removed everything again, the draft is deleted.
  const newDraft = view.getInitialState().post.draft
  const isSaved = useDraftsStore(({ drafts }) => drafts.some(({ id }) => id === newDraft))
  const isEmptied = useStore(view, ({ post }) => !hasContent(post)) && isSaved
  useEffect(() => {
    if (isEmptied) discardDraft(newDraft)
  }, [isEmptied, newDraft])
  return view
}
