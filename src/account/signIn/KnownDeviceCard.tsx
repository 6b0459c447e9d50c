/*
 * Greets the account in `known` and offers a way to leave it through chooseOtherAccount. The card
 * derives a trimmed name and a sign from it, and passes the sign to Portrait, which shows it when
 * the photo is null or its loading has failed.
 */
import { UserRound } from 'lucide-react'
import type { ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import type { KnownAccount } from '#/core/session/sessionStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useImageError } from '#/ui/kit/pictures/useImageError'
import { chooseOtherAccount } from './signInFlow'
import '#/ui/identity/photo.css'

/** The account that was last used on this phone. */
export function KnownDeviceCard({ known }: { known: KnownAccount }) {
  const t = useT()
  // A name of spaces becomes '', so the heading falls back to the general welcome, and
  // `[...name][0]` is undefined, which selects the icon. Spreading splits by code point, so an
  // emoji at the start isn't cut in half.
  const name = known.name.trim()
  return (
    <section className="flex items-center gap-4 rounded-card bg-surface-2 p-4 inset-ring inset-ring-line">
      <Portrait key={known.photo} photo={known.photo} sign={[...name][0] ?? <UserRound size={26} />} />
      <div className="flex min-w-0 flex-1 flex-col items-start">
        <h2 className="h2 max-w-full truncate">{name ? t('auth.known.hi', { name }) : t('auth.code.welcome')}</h2>
        {known.masked ? (
          <span dir="ltr" className="small max-w-full truncate rounded-full bg-surface-3 px-2.5 text-ink-muted">
            {known.masked}
          </span>
        ) : (
          <span className="small text-ink-muted">{t('auth.known.guest.note')}</span>
        )}
        <PlainButton className="hit small mt-1.5 font-medium text-brand" feel="select" onClick={chooseOtherAccount}>
          {t('auth.known.notme')}
        </PlainButton>
      </div>
    </section>
  )
}

/** Shows the icon if there is no photo, or if it fails to load. */
function Portrait({ photo, sign }: { photo: string | null; sign: ReactNode }) {
  // The card uses the photo as this component's key, so another photo mounts a new Portrait and a
  // failure of the old one isn't carried over.
  const [isMissing, miss] = useImageError(photo)
  return (
    <span className="size-16 shrink-0 rounded-full bg-cosmic p-[3px]">
      <span className="h1 grid size-full place-items-center overflow-hidden rounded-full bg-brand-soft text-brand ring-2 ring-surface">
        {photo && !isMissing ? (
          <img src={photo} alt="" draggable={false} className="own-photo size-full object-cover" onError={miss} />
        ) : (
          sign
        )}
      </span>
    </span>
  )
}
