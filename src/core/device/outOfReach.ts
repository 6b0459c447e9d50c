/**
 * What takes neither touch nor focus. The tabs under a screen are `data-covered` and not `inert`: that is inherited, so everything on them
 * would be styled anew each time a screen opens or closes.
 */
export const OUT_OF_REACH = '[inert], [data-covered]'
