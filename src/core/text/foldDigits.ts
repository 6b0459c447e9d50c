/** Converts Persian and Arabic digits to ASCII digits. Everything else stays unchanged. */
export const foldDigits = (text: string): string => text.replace(/[۰-۹٠-٩]/g, (digit) => String(digit.charCodeAt(0) & 15))
