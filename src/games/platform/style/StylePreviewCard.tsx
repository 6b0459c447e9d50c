import { Play } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useMyAvatar, useMyName } from '#/account/ownIdentity'
import { firstProfilePhoto, useProfileStore } from '#/account/profileStore'
import { useT } from '#/core/i18n/hooks'
import { kindOf } from '#/core/rules/styleCatalogue'
import { useSessionStore } from '#/core/session/sessionStore'
import { useWalletStore } from '#/rewards/walletStore'
import { Avatar } from '#/ui/identity/Avatar'
import { avatarArt } from '#/ui/identity/avatars'
import { StyledName } from '#/ui/identity/StyledName'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { EntranceBurst } from './EntranceBurst'
import { WornBubble } from './stylePreviews'
import { type StylePeek, useTriedStyle } from './useTriedStyle'
import { victoryConfetti } from './victoryConfetti'
import './styleShop.css'

/** The user as others see them, wearing the item that they are looking at. */
export function StylePreviewCard({ peek }: { peek: StylePeek | null }) {
  const t = useT()
  const look = useTriedStyle(peek)
  const ownAvatar = useMyAvatar()
  // A face never replaces a photo.
  const hasPhoto = useProfileStore(firstProfilePhoto) !== null
  const tried = !hasPhoto && peek?.slot === 'face' && avatarArt(peek.id, 'tile')
  const face = tried ? { src: tried, fallback: tried } : ownAvatar
  const name = useMyName()
  const username = useSessionStore((session) => session.username)
  const gold = useWalletStore((wallet) => wallet.gold)
  const [replays, setReplays] = useState(0)
  const seat = useRef<HTMLButtonElement>(null)

  const { entrance, victory } = look
  const seen = useRef(victory)
  const isTryingVictory = peek?.slot === 'victory'
  useEffect(() => {
    const isNew = victory !== seen.current
    seen.current = victory
    // When the user moves on to other shelves, the worn victory effect is shown again, but it must not play.
    if (victory && isNew && isTryingVictory) return celebrate(victoryConfetti({ victory }), { at: seat.current })
  }, [victory, isTryingVictory])

  return (
    <section className="style-stage">
      <div className="flex items-center gap-3.5">
        <PlainButton
          ref={seat}
          aria-label={t('style.replay')}
          disabled={!entrance && !victory}
          className="relative shrink-0 rounded-full transition-transform duration-150 ease-kv active:scale-95"
          feel="light"
          onClick={() => {
            setReplays(replays + 1)
            if (victory) celebrate(victoryConfetti(look), { at: seat.current })
          }}
        >
          <Avatar {...face} size={64} gold={gold} aura={kindOf(look.aura)} eager />
          <EntranceBurst key={`${replays} ${entrance}`} style={look} />
          {(entrance || victory) && (
            <span className="-end-0.5 -bottom-0.5 absolute z-1 grid size-5.5 place-items-center rounded-full bg-brand text-on-brand">
              <Play aria-hidden="true" size={11} fill="currentColor" />
            </span>
          )}
        </PlainButton>
        <div className="min-w-0 flex-1">
          <h2 className="h2 flex">
            <StyledName look={look} gold={gold} className="truncate">
              {name}
            </StyledName>
          </h2>
          {username && (
            <p dir="ltr" className="small truncate text-ink-muted in-[[dir=rtl]]:text-right">
              @{username}
            </p>
          )}
          <WornBubble kind={kindOf(look.bubble)} className="style-words">
            {t('style.sample')}
          </WornBubble>
        </div>
      </div>
    </section>
  )
}
