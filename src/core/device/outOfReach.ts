/**
 * Elements that take neither touch nor focus. The tabs under a screen are `data-covered` instead of `inert`, because `inert` is inherited:
 * the browser would recalculate the styles of everything on them each time a screen opens or closes.
 */
export const INERT = '[inert], [data-covered]'
