import { Gift, Heart, MessageCircle } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useFlavor } from '#/core/access/flavor'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { useFollowRelation } from '#/people/followStore'
import { useIsLiked, useLikesStore } from '#/people/likesStore'
import type { Person } from '#/people/person'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { likePerson, openChatWith } from './personActions'

interface ProfileActionBarProps {
  person: Person
  /** See `PersonSheetOptions`. */
  onLike?: () => boolean
  onGift: () => void
  /** The picture of the suggested gift. */
  giftArt?: ReactNode
  /** False in versions of the app without people to discover, which have no likes. */
  hearts?: boolean
  className?: string
}

/** With large text, the icon moves above the label. */
const WORDS = 'min-w-min shrink flex-wrap content-center gap-x-1.5 gap-y-0 px-2'

/** The buttons for a gift, a like and a message. */
export function ProfileActionBar({ person, onLike, onGift, giftArt, hearts = true, className }: ProfileActionBarProps) {
  const t = useT()
  const navigate = useNavigate()
  const liked = useIsLiked(person.id)
  const [opening, setOpening] = useState(false)
  const { chat } = useFlavor()
  const isFriend = useFollowRelation(person.id) === 'friends'
  const canWrite = chat === 'open' || (chat === 'friends' && isFriend)
  const isAlone = !hearts && !canWrite

  function toggleLike(): void {
    if (liked) {
      haptic('select')
      useLikesStore.getState().unlike(person.id)
    } else if (!onLike?.()) likePerson(person)
  }

  async function openChat(): Promise<void> {
    const isStillHere = guardNavigation()
    setOpening(true)
    const thread = await openChatWith(person)
    setOpening(false)
    if (thread !== null && isStillHere()) navigate(`/messages/${thread}`)
  }

  return (
    <div className={cn('flex gap-2.5 *:min-h-12.5', className)}>
      <Button aria-label={t('around.gift')} className={isAlone ? 'flex-1' : 'w-15 px-0'} onClick={onGift}>
        {giftArt ?? <Gift size={22} className="text-super" aria-hidden="true" />}
        {isAlone && t('around.gift')}
      </Button>
      {hearts && (
        <Button
          variant={liked ? 'tonal' : 'primary'}
          tone="love"
          aria-pressed={liked}
          // The second tap of a double tap doesn't take the like back.
          data-fresh={liked}
          icon={<Heart size={20} fill="currentColor" aria-hidden="true" />}
          className={cn(WORDS, 'flex-[1.3]')}
          onClick={toggleLike}
        >
          {t(liked ? 'profile.liked' : 'profile.like')}
        </Button>
      )}
      {canWrite && (
        <Button loading={opening} icon={<MessageCircle size={19} aria-hidden="true" />} className={cn(WORDS, 'flex-1')} onClick={openChat}>
          {t('profile.message')}
        </Button>
      )}
    </div>
  )
}
