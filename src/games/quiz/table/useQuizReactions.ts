import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLocale } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { sendMatchReaction } from '../../platform/match/matchCalls'
import { onMatchReaction } from '../../platform/match/matchEvents'
import { type ReactionFlight, useReactionOverlay } from '../../platform/reactions/useReactionOverlay'
import { isSayPhrase, sayPhraseId, sayPhraseText, toSayPhrase } from '../../platform/sayPhrases'
import { myId, type QuizMatch } from '../rules/quizMatch'

const SAY_MS = 2600

export interface Said {
  text: string
  /** A new number restarts the animation. */
  n: number
}

/** A player's reactions and last phrase, which are shown over their face. */
export interface Utterances {
  bursts: readonly ReactionFlight[]
  said: Said | null
}

export interface QuizReactions {
  mine: Utterances
  theirs: Utterances
  /** Where the user's own reactions land. */
  myFace: RefObject<HTMLSpanElement | null>
  send: (face: string, from?: HTMLElement) => void
  say: (phraseId: string) => void
  /** Shows a reaction from a built-in player. */
  receive: (face: string) => void
}

function usePhrase(): [said: Said | null, say: (text: string) => void] {
  const [said, setSaid] = useState<Said | null>(null)
  useEffect(() => {
    if (!said) return
    const timer = setTimeout(setSaid, SAY_MS, null)
    return () => clearTimeout(timer)
  }, [said])
  return [said, (text) => setSaid((before) => ({ text, n: (before?.n ?? 0) + 1 }))]
}

const centerOf = (element: Element) => {
  const { x, y, width, height } = element.getBoundingClientRect()
  return { x: x + width / 2, y: y + height / 2 }
}

/** Reactions and phrases between the two players of a quiz. Without a server they are only shown here. */
export function useQuizReactions(match: Pick<QuizMatch, 'id' | 'phrases'> | null): QuizReactions {
  const locale = useLocale()
  const [mine, pushMine] = useReactionOverlay()
  const [theirs, pushTheirs] = useReactionOverlay()
  const [mySaid, sayMine] = usePhrase()
  const [theirSaid, sayTheirs] = usePhrase()
  const myFace = useRef<HTMLSpanElement>(null)
  const id = match?.id ?? null
  const textOf = (phraseId: string) => sayPhraseText(match?.phrases ?? [], phraseId, locale)
  const sendReaction = (emoji: string) => {
    if (id !== null) void sendMatchReaction(id, emoji).catch(() => {})
  }

  const showReaction = useEffectEvent((emoji: string) => {
    playSfx('message')
    if (!isSayPhrase(emoji)) return pushTheirs(emoji)
    const text = textOf(sayPhraseId(emoji))
    if (text) sayTheirs(text)
  })
  useEffect(() => {
    if (id === null) return
    return onMatchReaction((matchId, userId, _, emoji) => {
      if (matchId === id && userId !== myId()) showReaction(emoji)
    })
  }, [id])

  return {
    mine: { bursts: mine, said: mySaid },
    theirs: { bursts: theirs, said: theirSaid },
    myFace,
    send: (face, button) => {
      const [from, to] = [button && centerOf(button), myFace.current && centerOf(myFace.current)]
      pushMine(face, from && to ? { from: { x: from.x - to.x, y: from.y - to.y } } : {})
      sendReaction(face)
    },
    say: (phraseId) => {
      const text = textOf(phraseId)
      if (!text) return
      sayMine(text)
      sendReaction(toSayPhrase(phraseId))
    },
    receive: (face) => {
      playSfx('message')
      pushTheirs(face)
    },
  }
}
