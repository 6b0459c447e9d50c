const SVG = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-60 -60 144 144" fill="none" stroke="#858bb0" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round"><rect x="3" y="3" width="18" height="18" rx="4"/><circle cx="9" cy="9" r="1.8"/><path d="m21 15-4-4L6 21"/></svg>`

/** Shown in place of a picture that hasn't loaded. */
export const NO_PICTURE = `data:image/svg+xml,${encodeURIComponent(SVG)}`
