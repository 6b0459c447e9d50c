/** Creates the path of a crest's shield around the origin, for filling or clipping. */
export function crestPath(canvas: CanvasRenderingContext2D, size: number): void {
  canvas.beginPath()
  canvas.moveTo(-0.92 * size, -0.82 * size)
  canvas.lineTo(0.92 * size, -0.82 * size)
  canvas.lineTo(0.92 * size, 0.05 * size)
  canvas.quadraticCurveTo(0.92 * size, 0.72 * size, 0, size)
  canvas.quadraticCurveTo(-0.92 * size, 0.72 * size, -0.92 * size, 0.05 * size)
  canvas.closePath()
}
