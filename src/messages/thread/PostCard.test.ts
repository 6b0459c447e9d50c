import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { useBlocksStore } from '#/people/blocksStore'
import { previewText } from '../kinds'
import type { ChatMessage } from '../records'
import { PostCard } from './PostCard'
import { ThreadContext, type ThreadTools } from './threadTools'

test('a blocked person’s post that a friend sends shows only the friend’s words', () => {
  const post = { id: 5, src: '', art: '', caption: 'Old bridge', author: { id: 7, name: 'Reza', photo: '', fallback: '' } }
  const message: ChatMessage = { id: '9', mine: false, text: '', at: 0, kind: 'post', post }
  // Without a browser, React reads the initial state.
  useBlocksStore.getInitialState().ids = [7]
  useBlocksStore.setState({ ids: [7] })
  const card = createElement(PostCard, { message: { ...message, text: 'Look' }, post })
  const shown = renderToStaticMarkup(createElement(ThreadContext.Provider, { value: { social: true } as ThreadTools }, card))
  expect(shown).toContain('Look')
  expect(shown + previewText(message, 'en')).not.toMatch(/Reza|Old bridge/)
})
