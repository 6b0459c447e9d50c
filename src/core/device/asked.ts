/** Incremented when the user taps or types. */
let deeds = 0
let isNow = false

/** Marks that the user has asked for what opens in this task. Taps do this themselves, and so does the check of `trackNavigation`. */
export function noteAsked(): void {
  isNow = true
  setTimeout(() => {
    isNow = false
  })
}

/** Whether the user has asked for what opens now, with a tap or key just before. Otherwise it opens by itself. */
export const isAsked = (): boolean => isNow

/** For a request: returns a function that tells whether a tap has caused it, and the user has done nothing since. */
export function followTap(): () => boolean {
  const deed = isNow ? deeds : Number.NaN
  return () => deed === deeds
}

for (const event of ['pointerdown', 'input']) globalThis.addEventListener?.(event, () => void deeds++, { capture: true })
for (const event of ['click', 'keydown']) globalThis.addEventListener?.(event, noteAsked, { capture: true })
