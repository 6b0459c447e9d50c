import { useEffect, useEffectEvent, useState } from 'react'
import { isMe, useMyAvatar, useMyName } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { playSfx } from '#/core/sound/sfx'
import { isReaction, type ReactionId } from '#/games/platform/reactions/gameReactions'
import type { ApiUser, Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { sendMatchReaction } from '../../platform/match/matchCalls'
import { onMatchCrowd, onMatchReaction } from '../../platform/match/matchEvents'
import { useReactionOverlay } from '../../platform/reactions/useReactionOverlay'
import { isSayPhrase, sayPhraseId, sayPhraseText, toSayPhrase } from '../../platform/sayPhrases'
import { useFootballStore } from '../footballStore'
import { sideOfSeat } from '../rules/footballState'
import type { FootballSide } from '../rules/world'
import { useSchedule } from '../useSchedule'
import type { FollowedFootball } from './followFootball'
import { mySideIn } from './footballView'

interface Face {
  src?: string | null
  fallback?: string | null
}

/** A phrase or reaction. `side` is null for spectators. */
export interface TalkLine {
  n: number
  side: FootballSide | null
  face: Face
  name: string
  emoji: ReactionId | null
  text: string | null
}

interface Bubble {
  n: number
  text: string
}

const MAX_LINES = 6
const TEXT_MS = 12_000
const FACE_MS = 9000
const BUBBLE_MS = 4500
const FACES_SHOWN = 4
/** Distance in px between a reaction's start at the avatar and its end below. */
export const THROW_PX = 72

export const sideColor = (side: FootballSide): string => `var(--kv-pitch-${side === 'a' ? 'blue' : 'red'})`

let lines = 0
const nextLine = () => ++lines

/** The match's phrases, reactions and spectators. */
export function useMatchTalk({ id, store }: FollowedFootball) {
  const schedule = useSchedule()
  const myFace = useMyAvatar()
  const myName = useMyName()
  const [blueFlights, throwBlue] = useReactionOverlay()
  const [redFlights, throwRed] = useReactionOverlay()
  const [line, setLine] = useState<readonly TalkLine[]>([])
  const [bubbles, setBubbles] = useState<Partial<Record<FootballSide, Bubble>>>({})
  const [crowd, setCrowd] = useState<{ count: number; people: readonly Person[] }>({ count: 0, people: [] })

  function addLine(entry: Omit<TalkLine, 'n'>): void {
    const n = nextLine()
    setLine((now) => [{ ...entry, n }, ...now].slice(0, MAX_LINES))
    schedule(() => setLine((now) => now.filter((shown) => shown.n !== n)), entry.text ? TEXT_MS : FACE_MS)
  }
  function showPhrase(side: FootballSide, text: string): void {
    const n = nextLine()
    setBubbles((now) => ({ ...now, [side]: { n, text } }))
    schedule(() => setBubbles((now) => (now[side]?.n === n ? { ...now, [side]: undefined } : now)), BUBBLE_MS)
  }
  const throwFace = (side: FootballSide, emoji: ReactionId, face: Face, name: string) =>
    (side === 'a' ? throwBlue : throwRed)(emoji, { from: { x: 0, y: -THROW_PX }, by: { color: sideColor(side), name, ...face } })

  const textOf = (phrase: string) => sayPhraseText(store.getState().view.phrases, phrase, getLocale())
  const mySide = () => mySideIn(store.getState())
  const sendReaction = (emoji: string) => void sendMatchReaction(id, emoji).catch(() => {})

  function showReaction(userId: number, seat: number | null, emoji: string, user: ApiUser | null): void {
    if (isMe(userId) || !useFootballStore.getState().reactions) return
    const side = seat === null ? null : sideOfSeat(seat)
    const person = toPersonCached(user)
    const face = { src: person?.photos[0], fallback: person?.fallback }
    const name = person ? person.name : ''
    playSfx('message')
    if (isSayPhrase(emoji)) {
      const text = textOf(sayPhraseId(emoji))
      if (!text) return
      if (side) showPhrase(side, text)
      addLine({ side, face, name, text, emoji: null })
    } else if (isReaction(emoji)) {
      if (side) throwFace(side, emoji, face, name)
      else addLine({ side, face, name, text: null, emoji })
    }
  }
  const onReaction = useEffectEvent(showReaction)
  useEffect(() => {
    const cleanups = [
      onMatchReaction((matchId, ...args) => matchId === id && onReaction(...args)),
      onMatchCrowd((matchId, count, people) => {
        if (matchId !== id) return
        const shown = people.slice(0, FACES_SHOWN).map(toPersonCached)
        setCrowd({ count, people: shown.filter((person) => person !== null) })
      }),
    ]
    return () => {
      for (const cleanUp of cleanups) cleanUp()
    }
  }, [id])

  return {
    flights: { a: blueFlights, b: redFlights },
    line,
    bubbles,
    crowd,
    sendFace(emoji: ReactionId): void {
      const side = mySide()
      haptic('light')
      if (side) throwFace(side, emoji, myFace, myName)
      else addLine({ side, face: myFace, name: myName, text: null, emoji })
      sendReaction(emoji)
    },
    sendPhrase(phrase: string): void {
      const text = textOf(phrase)
      if (!text) return
      const side = mySide()
      if (side) showPhrase(side, text)
      addLine({ side, face: myFace, name: myName, text, emoji: null })
      sendReaction(toSayPhrase(phrase))
    },
  }
}

export type MatchTalk = ReturnType<typeof useMatchTalk>
