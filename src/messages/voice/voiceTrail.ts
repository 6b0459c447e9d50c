const MAX_LINES = 60

const lines: string[] = []

/** Logs a step of the player, with the state of its audio element. */
export function traceVoice(step: string, audio: HTMLAudioElement | null): void {
  const sound = audio ? ` ${audio.currentTime.toFixed(2)} ${audio.readyState} ${Number(audio.paused)}` : ''
  lines.push(`${Math.round(performance.now())} ${step}${sound}`)
  if (lines.length > MAX_LINES) lines.shift()
}

/** For debugging on a phone: `__kvVoice()` in the console shows the player's latest steps. */
export const exposeTrail = (state: () => object): void =>
  void Object.assign(globalThis, { __kvVoice: () => ({ ...state(), trail: lines.slice(-40) }) })
