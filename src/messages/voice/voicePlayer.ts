import { firstProfilePhoto, useProfileStore } from '#/account/profileStore'
import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { requestAudioFocus } from '#/core/media/audioFocus'
import { useSessionStore } from '#/core/session/sessionStore'
import { onSignOut } from '#/core/session/signOut'
import { clamp } from '#/lib/clamp'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import { useMessages } from '#/messages/store/messagesStore'
import { isMessageOf, nextVoiceAfter, threadOfVoice, type VoiceRef } from './nextVoiceAfter'
import { cachedVoiceUrl, downloadVoice, dropVoice } from './voiceCache'
import { useVoicePlayerStore } from './voicePlayerStore'
import { openVoiceSession, type VoiceSession, type VoiceSessionAction } from './voiceSession'
import { exposeTrail, traceVoice } from './voiceTrail'

/** The one player for the voice notes of all conversations. */

const { setState } = useVoicePlayerStore

let audio: HTMLAudioElement | null = null
let current: VoiceRef | null = null
/** Aborted when the current note ends or another one starts, which also cancels its pending requests. */
let run = new AbortController()
let session: VoiceSession | null = null
/** Where notes were left, as a share of their length. */
const positions = new Map<string, number>()

const tracePlayer = (step: string) => traceVoice(step, audio)

const hasSource = () => audio?.hasAttribute('src') === true

/** Recordings made by a browser often don't contain their length. */
function lengthOf(note: VoiceRef): number {
  const duration = hasSource() ? audio!.duration : 0
  return Number.isFinite(duration) && duration > 0 ? duration : note.duration || 1
}
const playedShare = () => (current && hasSource() ? clamp(audio!.currentTime / lengthOf(current), 0, 1) : 0)

/* The progress display is updated directly, without rendering. */

type Painter = (share: number) => void
const painters = new Map<string, Set<Painter>>()
const PAINT_MS = 33
let frame = 0

function paintProgress(id: string, share: number): void {
  for (const painter of painters.get(id) ?? []) painter(clamp(share, 0, 1))
}

function startTicker(): void {
  cancelAnimationFrame(frame)
  let paintedAt = 0
  const drawFrame = (now: number) => {
    if (!current || !audio || audio.paused || !painters.has(current.id)) return
    if (now - paintedAt >= PAINT_MS) {
      paintProgress(current.id, playedShare())
      paintedAt = now
    }
    frame = requestAnimationFrame(drawFrame)
  }
  frame = requestAnimationFrame(drawFrame)
}

/** Reports how much of a note has been played, now and while it plays. Returns a function that stops this. */
export function subscribeVoiceProgress(id: string, painter: Painter): () => void {
  const notePainters = painters.get(id) ?? new Set()
  painters.set(id, notePainters.add(painter))
  painter(current?.id === id && hasSource() ? playedShare() : (positions.get(id) ?? 0))
  if (current?.id === id && audio && !audio.paused) startTicker()
  return () => {
    notePainters.delete(painter)
    if (!notePainters.size && painters.get(id) === notePainters) painters.delete(id)
  }
}

/* Starting and ending. */

function unloadAudio(): void {
  audio?.removeAttribute('src')
  // During a touch, this also allows the element to start playing later, when the note has loaded.
  audio?.load()
}

/** Cancels everything that runs for the current note, and shows where it will continue. */
function leaveNote(): void {
  run.abort()
  cancelAnimationFrame(frame)
  if (current) paintProgress(current.id, positions.get(current.id) ?? 0)
  current = null
}

const isRemote = (src: string) => /^https?:/i.test(src)

/** The source to play: the copy on this phone or, if the note can't be downloaded, its original URL. */
async function sourceOf({ src }: VoiceRef, signal: AbortSignal): Promise<string> {
  if (!isRemote(src)) return src
  const kept = await cachedVoiceUrl(src)
  if (kept || signal.aborted) return kept ?? src
  let lastShare: number | null = null
  const onProgress = (share: number) => {
    if (signal.aborted || (lastShare !== null && share >= 0 && share < 1 && share - lastShare < 0.02)) return
    lastShare = share
    setState({ loaded: share })
  }
  try {
    return await downloadVoice(src, onProgress, signal)
  } catch (error) {
    if (!signal.aborted) tracePlayer(`download failed — streaming (${URL.canParse(src) ? new URL(src).host : '?'}: ${error})`)
    return src
  }
}

/** Starts a note where it was left. */
export async function playVoice(note: VoiceRef): Promise<void> {
  requestAudioFocus(pauseVoice)
  audio ??= createAudio()
  tracePlayer(`start ${note.id}`)
  const left = playedShare()
  if (current && left > 0.02 && left < 0.98) positions.set(current.id, left)
  leaveNote()
  unloadAudio()
  current = note
  run = new AbortController()
  const { signal } = run
  const at = Math.floor((positions.get(note.id) ?? 0) * note.duration)
  setState({ id: note.id, threadId: note.threadId, playing: false, waiting: true, at, failed: null, loaded: null })

  const src = await sourceOf(note, signal)
  if (signal.aborted) return
  // The position may have changed meanwhile, and also the message's id.
  const from = positions.get(current.id) ?? 0
  positions.delete(current.id)
  audio.src = src
  if (from > 0) audio.currentTime = from * note.duration
  setState({ loaded: null })
  resumeNote()
}

function resumeNote(): void {
  if (!audio || !hasSource()) return
  requestAudioFocus(pauseVoice)
  const { signal } = run
  setRate()
  if (audio.readyState < HTMLMediaElement.HAVE_FUTURE_DATA) setState({ waiting: true })
  audio.play().catch((error: unknown) => {
    if (!signal.aborted && (error as Error).name !== 'AbortError') failNote()
  })
}

function resetPlayer(): void {
  leaveNote()
  unloadAudio()
  setState({ id: null, threadId: null, playing: false, waiting: false, at: 0, loaded: null })
  session?.clear()
}

function failNote(): void {
  if (!current) return
  const { id, src } = current
  haptic('error')
  if (audio?.error) void dropVoice(src)
  resetPlayer()
  setState({ failed: id })
}

const NEXT_AFTER_MS = 260

function endNote(): void {
  const note = current
  if (!note) return
  cancelAnimationFrame(frame)
  paintProgress(note.id, 0)
  useMessages.getState().markPlayed(note.threadId, note.id)
  const next = useChatSettingsStore.getState().autoPlayVoice && nextVoiceAfter(note)
  if (next) {
    setState({ at: 0 })
    setTimeout(() => {
      // Not if the user has replayed it or started another one.
      if (current?.id === note.id && audio?.ended) void playVoice(next)
    }, NEXT_AFTER_MS)
  } else resetPlayer()
}

/* User actions. */

/** The button of a note: plays it, pauses it, or cancels its download. */
export function toggleVoice(note: VoiceRef): void {
  haptic('select')
  if (current?.id !== note.id) void playVoice(note)
  else if (!hasSource()) resetPlayer()
  else if (audio!.paused) resumeNote()
  else audio!.pause()
}

/** Jumps to a position in a note. A note that isn't playing will start there. */
export function seekVoice({ id }: VoiceRef, share: number): void {
  const to = clamp(share, 0, 1)
  if (current?.id === id && hasSource()) {
    audio!.currentTime = to * lengthOf(current)
    setState({ at: Math.floor(audio!.currentTime) })
  } else positions.set(id, to)
  paintProgress(id, to)
}

/** A note that is still loading is cancelled, so that it doesn't start later. After the end of a note, so is the next one. */
function pauseVoice(): void {
  if (current && (!hasSource() || audio!.ended)) resetPlayer()
  else audio?.pause()
}

export function stopVoice(): void {
  if (current) resetPlayer()
}

/* The audio element. */

function setRate(): void {
  if (!audio) return
  const { voiceRate } = useChatSettingsStore.getState()
  // A new source would start at the default rate.
  audio.defaultPlaybackRate = audio.playbackRate = voiceRate
}

function createAudio(): HTMLAudioElement {
  const made = new Audio()
  made.preload = 'auto'
  for (const event of ['play', 'playing', 'pause', 'waiting', 'stalled', 'ended', 'error', 'emptied', 'loadedmetadata', 'canplay'])
    made.addEventListener(event, () => tracePlayer(event))
  const listenTo = (events: string, listener: () => void) => {
    for (const event of events.split(' '))
      made.addEventListener(event, () => {
        // Late events of the previous note don't concern the new one, which has no source yet.
        if (current && hasSource()) listener()
      })
  }
  listenTo('playing', () => {
    setState({ playing: true, waiting: false, failed: null })
    startTicker()
  })
  listenTo('waiting', () => setState({ waiting: true }))
  listenTo('pause', () => {
    if (!made.paused) return
    setState({ playing: false, waiting: false })
    paintProgress(current!.id, playedShare())
  })
  listenTo('timeupdate', () => {
    const at = Math.floor(made.currentTime)
    if (at !== useVoicePlayerStore.getState().at) setState({ at })
  })
  listenTo('ended', endNote)
  listenTo('error', failNote)
  listenTo('playing pause seeked ratechange', updateVoiceSession)
  void openVoiceSession(followLockScreen).then((opened) => {
    session = opened
    updateVoiceSession()
  })
  return made
}

exposeTrail(() => ({
  note: current,
  player: useVoicePlayerStore.getState(),
  painters: Object.fromEntries([...painters].map(([id, { size }]) => [id, size])),
}))

useChatSettingsStore.subscribe(({ voiceRate }, before) => {
  if (voiceRate !== before.voiceRate) setRate()
})

/** Stops a note when its message is deleted or its sender is blocked, and keeps it playing when the message gets its id. */
function followMessage(): void {
  if (!current) return
  const thread = threadOfVoice(current)
  const message = thread?.messages.find(isMessageOf(current))
  if (!thread || thread.blocked || message?.deleted || (!message && current.id.startsWith('me-'))) stopVoice()
  else if (message && message.id !== current.id) {
    current = { ...current, id: message.id }
    setState({ id: message.id })
    if (audio && !audio.paused) startTicker()
  }
}
useMessages.subscribe(({ threads }, before) => {
  // A message that was just sent is missing for a moment until it returns with its id.
  if (current && threads !== before.threads) queueMicrotask(followMessage)
})

/* The lock screen. */

onSignOut(stopVoice)
// Its controls would outlive the page.
globalThis.addEventListener?.('pagehide', () => session?.clear())

function followLockScreen({ action, positionMs }: VoiceSessionAction): void {
  if (!current) return
  tracePlayer(`lock screen: ${action}`)
  const next = action === 'next' && nextVoiceAfter(current)
  if (next) void playVoice(next)
  else if (action === 'play') resumeNote()
  else if (action === 'pause') pauseVoice()
  else if (action === 'stop') stopVoice()
  else if (action === 'seek' && typeof positionMs === 'number' && hasSource()) audio!.currentTime = Math.max(0, positionMs / 1000)
}

function speakerOf(note: VoiceRef): { name: string; photo?: string | null } {
  const thread = threadOfVoice(note)
  if (thread && !thread.messages.find(isMessageOf(note))?.mine) return { name: thread.person.name, photo: thread.person.photos[0] }
  const profile = useProfileStore.getState()
  return { name: profile.name.trim() || useSessionStore.getState().username || '', photo: firstProfilePhoto(profile) }
}

function updateVoiceSession(): void {
  if (!session || !current || !audio) return
  const t = (key: TextKey) => translate(getLocale(), key)
  const { name, photo } = speakerOf(current)
  session.update({
    title: name || t('chat.voice.label'),
    text: t('chat.voice.label'),
    artwork: photo && isRemote(photo) ? photo : undefined,
    link: `kivora://chat/${current.threadId}`,
    durationMs: Math.round(lengthOf(current) * 1000),
    positionMs: Math.round(audio.currentTime * 1000),
    playing: !audio.paused,
    rate: audio.playbackRate,
    hasNext: useChatSettingsStore.getState().autoPlayVoice && nextVoiceAfter(current) !== null,
    labels: {
      play: t('chat.voice.play'),
      pause: t('chat.voice.pause'),
      next: t('chat.voice.next'),
      stop: t('common.close'),
      channel: t('chat.voice.channel'),
    },
  })
}
