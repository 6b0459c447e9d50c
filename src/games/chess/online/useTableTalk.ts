/*
 * Shows the faces and phrases of both players and sends the local player's own. Incoming and own
 * ones take the same two paths: a face goes to the overlay of its seat, a phrase into a state map
 * by seat until its time is up. Own ones appear before the request is made, so they stay visible
 * if it fails.
 */
import { useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { sendMatchReaction } from '../../platform/match/matchCalls'
import { useReactionOverlay } from '../../platform/reactions/useReactionOverlay'
import { isSayPhrase, sayPhraseId, sayPhraseText, toSayPhrase } from '../../platform/sayPhrases'
import { mySeatIn } from './chessMatchState'
import type { FollowedChessMatch } from './followChessMatch'

const PHRASE_MS = 4500

/** The reactions and phrases of both players, by seat. */
export function useTableTalk({ id, store }: FollowedChessMatch) {
  const [whiteFlights, throwWhite] = useReactionOverlay()
  const [blackFlights, throwBlack] = useReactionOverlay()
  const [phrases, setPhrases] = useState<Record<number, { n: number; text: string } | undefined>>({})
  const phraseCount = useRef(0)

  const textOf = (phrase: string) => sayPhraseText(store.getState().view?.phrases ?? [], phrase, getLocale())
  const throwFace = (seat: number, face: string) => (seat === 0 ? throwWhite : throwBlack)(face)
  function showPhrase(seat: number, text: string): void {
    phraseCount.current += 1
    const n = phraseCount.current
    setPhrases((now) => ({ ...now, [seat]: { n, text } }))
    // The number ties a timer to its phrase. If phrase 2 replaces phrase 1 in a seat after 3
    // seconds, the first timer fires at 4.5 seconds, finds number 2 and leaves it alone.
    setTimeout(() => setPhrases((now) => (now[seat]?.n === n ? { ...now, [seat]: undefined } : now)), PHRASE_MS)
  }
  const sendReaction = (emoji: string) => id !== null && void sendMatchReaction(id, emoji).catch(() => {})

  return {
    flights: [whiteFlights, blackFlights],
    phrases,
    handleReaction(seat: number | null, emoji: string): void {
      if (seat === null) return
      // Here null marks a plain face. A phrase with an empty text matches neither branch below, so
      // its code isn't thrown as a face.
      const text = isSayPhrase(emoji) ? textOf(sayPhraseId(emoji)) : null
      if (text) showPhrase(seat, text)
      else if (text === null) throwFace(seat, emoji)
    },
    sendFace(face: string): void {
      const seat = mySeatIn(store.getState())
      if (seat !== null) throwFace(seat, face)
      haptic('light')
      sendReaction(face)
    },
    sendPhrase(phrase: string): void {
      const seat = mySeatIn(store.getState())
      const text = textOf(phrase)
      if (!text) return
      if (seat !== null) showPhrase(seat, text)
      sendReaction(toSayPhrase(phrase))
    },
  }
}
