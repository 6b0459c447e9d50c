/*
 * Draws a button for each built-in avatar that `avatarAllowed` lets through, and a last button for
 * more when the parent passes `onMore`. The wallet store supplies the owned avatars for that
 * decision, and a tap hands the id to the profile store. The row keeps no state of its own: the
 * check mark follows the stored `avatar`.
 */
import { Check, Sparkles } from 'lucide-react'
import { useDigits, useT } from '#/core/i18n/hooks'
import { useWalletStore } from '#/rewards/walletStore'
import { AVATARS, avatarAllowed, avatarLook } from '#/ui/identity/avatars'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useProfileStore } from '../profileStore'

/** The built-in avatars. Choosing one doesn't change the photos. */
export function AvatarRow({ onMore }: { onMore?: () => void }) {
  const t = useT()
  const digits = useDigits()
  const owned = useWalletStore((wallet) => wallet.avatars)
  const chosen = useProfileStore((profile) => profile.avatar)
  const setAvatar = useProfileStore((profile) => profile.setAvatar)
  return (
    <section>
      <h3 className="small mb-2.5 font-bold text-ink-muted">{t('me.photo.make')}</h3>
      <div className="flex flex-wrap items-center gap-3">
        {AVATARS.map(({ id, gender }, place) => {
          // Returning null here, rather than filtering the list before, lets `place` count through
          // the whole of `AVATARS`. If the second of three isn't allowed, the labels say 1 and 3,
          // so an avatar keeps its number when others become available.
          if (!avatarAllowed(id, owned)) return null
          // Without a `src`, the button still shows, as a plain circle in the colour of `ground`.
          const { src, ground } = avatarLook(id, 'tile')
          const on = id === chosen
          return (
            <PlainButton
              key={id}
              aria-label={t('me.photo.avatar.n', {
                who: t(gender === 'w' ? 'setup.gender.woman' : 'setup.gender.man'),
                n: digits(place + 1),
              })}
              aria-pressed={on}
              className="relative size-14 shrink-0 rounded-full transition duration-200 ease-kv active:scale-90 aria-pressed:outline-3 aria-pressed:outline-brand aria-pressed:outline-offset-2"
              style={{ background: ground }}
              feel="success"
              onClick={() => setAvatar(id)}
            >
              {src && <img src={src} alt="" draggable={false} className="size-full rounded-full object-cover" />}
              {on && (
                <span className="-end-1 -bottom-1 absolute grid size-5.5 place-items-center rounded-full bg-brand text-on-brand ring-2 ring-ground">
                  <Check size={13} strokeWidth={3} aria-hidden="true" />
                </span>
              )}
            </PlainButton>
          )
        })}
        {onMore && (
          <Button size="sm" icon={<Sparkles size={15} />} className="rounded-full" onClick={onMore}>
            {t('me.photo.more')}
          </Button>
        )}
      </div>
      <p className="tiny mt-2.5 text-ink-muted">{t('me.photo.avatar.note')}</p>
    </section>
  )
}
