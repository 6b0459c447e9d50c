/** Thickness of the rim of a pin of this width, in px. */
export const pinRim = (px: number): number => Math.max(3, Math.round(px * 0.085))
export const pinPhotoSize = (px: number): number => px - 2 * pinRim(px)
