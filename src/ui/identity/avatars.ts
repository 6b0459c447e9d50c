/** A drawn avatar that a user can choose instead of a photo. */
interface BuiltInAvatar {
  id: string
  /** The two colours of its diagonal background gradient. */
  from: string
  to: string
  gender: 'w' | 'm'
  price: number
  currency: 'coin' | 'gem'
}

/** In display order. Each has two pictures: `public/avatars/<id>.webp` for cards and `<id>-t.webp` for small circles. */
export const AVATARS: readonly BuiltInAvatar[] = [
  { id: 'av-53', from: '#807973', to: '#9a9087', gender: 'w', price: 0, currency: 'coin' },
  { id: 'av-54', from: '#786f68', to: '#8f867d', gender: 'm', price: 0, currency: 'coin' },
  { id: 'av-27', from: '#fdc855', to: '#b87820', gender: 'w', price: 900, currency: 'coin' },
  { id: 'av-24', from: '#f4426e', to: '#5a5768', gender: 'm', price: 900, currency: 'coin' },
  { id: 'av-23', from: '#6995fd', to: '#d8c9b9', gender: 'w', price: 900, currency: 'coin' },
  { id: 'av-28', from: '#2c355b', to: '#141625', gender: 'm', price: 900, currency: 'coin' },
  { id: 'av-31', from: '#5983fe', to: '#e5d9df', gender: 'w', price: 900, currency: 'coin' },
  { id: 'av-30', from: '#fccc5f', to: '#1e263d', gender: 'm', price: 900, currency: 'coin' },
  { id: 'av-43', from: '#223083', to: '#bcafad', gender: 'w', price: 900, currency: 'coin' },
  { id: 'av-26', from: '#8bf8af', to: '#192e19', gender: 'm', price: 900, currency: 'coin' },
  { id: 'av-29', from: '#fdd68c', to: '#f3895d', gender: 'w', price: 500, currency: 'gem' },
  { id: 'av-44', from: '#500b3e', to: '#0f0b0e', gender: 'm', price: 900, currency: 'coin' },
  { id: 'av-32', from: '#f64165', to: '#501d11', gender: 'm', price: 500, currency: 'gem' },
]

export const avatarById = (id: string | null | undefined): BuiltInAvatar | null => AVATARS.find((avatar) => avatar.id === id) ?? null

export function avatarAllowed(id: string | null | undefined, owned: readonly string[]): boolean {
  const avatar = avatarById(id)
  return !!avatar && (avatar.price === 0 || owned.includes(avatar.id))
}

type Form = 'card' | 'tile'

export function avatarArt(id: string | null | undefined, form: Form = 'card'): string | null {
  const avatar = avatarById(id)
  return avatar && `/avatars/${avatar.id}${form === 'card' ? '' : '-t'}.webp`
}

/** Returns the picture and the CSS background behind it. */
export function avatarLook(id: string | null | undefined, form: Form = 'card'): { src: string | null; ground: string } {
  const avatar = avatarById(id)
  return {
    src: avatarArt(id, form),
    ground: avatar ? `linear-gradient(135deg, ${avatar.from}, ${avatar.to})` : 'var(--kv-surface-2)',
  }
}
