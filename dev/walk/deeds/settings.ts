import { type Deeds, pickNth } from './deed'

export const aboutThemselves: Deeds = {
  writesBio: ({ app }, n) => {
    app.useProfileStore.getState().setBio(`bio ${n}`)
    return { bio: `bio ${n}` }
  },
  removesPhoto: ({ app }, n, { wishes }) => {
    const { photos, setPhotoAt } = app.useProfileStore.getState()
    if (photos.length < 2) return
    wishes.ignoreNames(/^values\.photos/)
    setPhotoAt(n % photos.length, null, true)
  },
  choosesInterest: ({ app, user }, n, { phones }) => {
    // The list is sent as a whole, so of two changes at the same moment, only one can win.
    if (phones.some((other) => other.user === user && other.runOnPhone(() => other.app.profileValues.pending()).interests)) return
    const interest = pickNth(['music', 'film', 'books'], n)!
    const { interests, toggleInterest } = app.useProfileStore.getState()
    toggleInterest(interest)
    return { [`interests.${interest}`]: !interests.includes(interest) }
  },
}
