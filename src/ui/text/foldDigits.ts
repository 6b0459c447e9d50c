/** Persian and Arabic digits as ASCII ones; everything else stays. */
export const foldDigits = (text: string): string => text.replace(/[۰-۹٠-٩]/g, (digit) => String(digit.charCodeAt(0) & 15))
