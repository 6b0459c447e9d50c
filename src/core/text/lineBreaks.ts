/** Forms send each line break as `\r\n`, and the server may return it so. */
export const withPlainBreaks = (text: string): string => text.replaceAll('\r\n', '\n')

/** The length of a text when a form sends it. */
export const lengthInForm = (text: string): number => text.replaceAll('\n', '\r\n').length
