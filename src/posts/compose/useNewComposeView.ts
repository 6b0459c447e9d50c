import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { onBackground } from '#/lib/foreground'
import { warmScreening } from '#/safety/screening/screenMedia'
import { type ComposeView, createComposeView } from './composeView'
import { type Composition, hasContent } from './composition'
import { discardDraft, useDraftsStore } from './draftsStore'
import { resetRollState } from './mediaRoll'

/** Creates the view of a new post, and keeps its draft in step. */
export function useNewComposeView(start: () => Partial<Composition>): ComposeView {
  const [view] = useState(() => createComposeView(start()))
  useEffect(() => onBackground(() => view.getState().putAside()), [view])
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
