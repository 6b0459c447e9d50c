/** The delay between the faces of a row as they appear, in ms. */
export const FACE_STAGGER_MS = 45

/** Plays the punch animation of a face from the start, even if it is still running. */
export function punchFace(face: HTMLElement): void {
  face.classList.remove('kv-face-punch')
  // Reading the width makes the browser notice that the class was removed.
  void face.offsetWidth
  face.classList.add('kv-face-punch')
}
