/** The pictures of the people whom the app shows before anyone has signed in. */
export const demoPhoto = (n: number): string => `/demo/p${n}.jpg`

/** Sample people have no drawn face of their own: the empty text brings the placeholder. */
export const demoAvatar = (_person: number, _gender?: 'w' | 'm'): string => ''
