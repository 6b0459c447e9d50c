const MOST_LINES = 60

const lines: string[] = []

/** Notes a step of the player, with where its sound stands. */
export function traceVoice(step: string, audio: HTMLAudioElement | null): void {
  const sound = audio ? ` ${audio.currentTime.toFixed(2)} ${audio.readyState} ${Number(audio.paused)}` : ''
  lines.push(`${Math.round(performance.now())} ${step}${sound}`)
  if (lines.length > MOST_LINES) lines.shift()
}

/** For who looks for a fault on a phone: its console tells by `__kvVoice()` what the player did last. */
export const tellTrail = (state: () => object): void =>
  void Object.assign(globalThis, { __kvVoice: () => ({ ...state(), trail: lines.slice(-40) }) })
