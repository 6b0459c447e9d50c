/** Between the faces of a row as they appear. */
export const FACE_STAGGER_MS = 45

/** Plays the blow on a face from its start, also while it still plays. */
export function punchFace(face: HTMLElement): void {
  face.classList.remove('kv-face-punch')
  // Asked for its width, the page notices that the class was gone.
  void face.offsetWidth
  face.classList.add('kv-face-punch')
}
