import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { serverDayKey } from '#/core/clock/serverDay'
import { persisted } from '#/core/storage/persistedStore'
import type { ChatMessage, ChatThread } from '#/messages/records'
import type { ChatCap } from './chatApi'
import { deletedUpTo } from './deletedThreads'

/** How many conversations a user without gold may start per day, and how many videos per day add one more each. */
export const FREE_FIRST_MESSAGES = 5
const MAX_VIDEOS = 2

interface CapCounts {
  /** First messages sent on `capDay`. `capExtra`: how many more the videos have allowed. */
  capUsed: number
  capDay: string
  capExtra: number
  capVideos: number
}

export interface CapState extends CapCounts {
  /** The server's count, which takes precedence once it is known. */
  capServer: ChatCap | null
}

const freshCounts = (): CapCounts => ({ capUsed: 0, capDay: serverDayKey(), capExtra: 0, capVideos: 0 })
export const freshCap = (): CapState => ({ ...freshCounts(), capServer: null })

/** The counters as of the last video, because the day's videos still count after a restart. */
export const useCapCounts = create<CapCounts>()(persisted(freshCounts, { name: 'kv.chat.cap', scope: 'account' }))

/** The local counters, reset if they are from another day. */
const countsOfToday = (state: CapState): CapCounts => {
  const { capUsed, capDay, capExtra, capVideos } = state.capDay === serverDayKey() ? state : freshCounts()
  return { capUsed, capDay, capExtra, capVideos }
}

/** First messages that the user may still send. */
export function capLeft(state: CapState, gold: boolean): number {
  if (gold) return Number.POSITIVE_INFINITY
  const { capServer: server } = state
  if (!server) return Math.max(0, FREE_FIRST_MESSAGES + countsOfToday(state).capExtra - countsOfToday(state).capUsed)
  if (server.left === null) return Number.POSITIVE_INFINITY
  return server.resetsAt <= serverNow() ? (server.cap ?? Number.POSITIVE_INFINITY) : Math.max(0, server.left)
}

const isOwnWords = ({ kind, refused }: ChatMessage) => kind !== 'system' && !refused
/** Whether the user has written anything here. */
export const opened = ({ messages }: ChatThread): boolean => messages.some((message) => message.mine && isOwnWords(message))
/** Whether the next message counts towards the daily limit. It doesn't if either user has ever written here. */
export const isFirstMessage = ({ id, connected, last, messages }: ChatThread): boolean =>
  !connected && !last && !messages.some(isOwnWords) && !deletedUpTo(id)

export function countMessage(state: CapState, isFirst: boolean): Partial<CapState> {
  const counts = countsOfToday(state)
  const { capServer: server } = state
  if (!isFirst) return counts
  const capServer = server && server.left !== null ? { ...server, left: Math.max(0, server.left - 1) } : server
  return { ...counts, capUsed: counts.capUsed + 1, capServer }
}

/** Adds one first message for a watched video. Null: no more videos count today. */
export function countVideo(state: CapState): Partial<CapState> | null {
  const counts = countsOfToday(state)
  if (counts.capVideos >= MAX_VIDEOS) return null
  return { ...counts, capExtra: counts.capExtra + 1, capVideos: counts.capVideos + 1 }
}
