/** Some servers sign the address of a file anew in each response, in its query. */
export const withoutSignature = (address: string): string => address.split('?', 1)[0]!

export const isSameFile = (a: string | null | undefined, b: string | null | undefined): boolean =>
  a === b || (!!a && !!b && withoutSignature(a) === withoutSignature(b))
