import { Ban, ChevronRight, Ellipsis, Flag, Gift, Sparkles } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState, useTransition } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { photoSlots } from '#/account/profileStore'
import { sharedInterests } from '#/account/sharedInterests'
import { useFlavor } from '#/core/access/flavor'
import { useNum, useT } from '#/core/i18n/hooks'
import { usePlayedMatch } from '#/games/platform/match/playedMatch'
import { useIsBlocked } from '#/people/blocked'
import type { Person } from '#/people/person'
import { closePersonSheet, type PersonSheetOptions, usePersonSheet } from '#/people/personSheetStore'
import { useUser } from '#/people/useUser'
import { loadMoreUserPosts, useUserPosts } from '#/posts/feed/userPosts'
import { GiftButtonArt } from '#/rewards/gifts/GiftButtonArt'
import { useGiftSuggestions } from '#/rewards/gifts/useGiftSuggestions'
import { useWalletStore } from '#/rewards/walletStore'
import { blockUser } from '#/safety/blocks/blockUser'
import { useAskToBlock } from '#/safety/blocks/useAskToBlock'
import { Button } from '#/ui/kit/buttons/Button'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ActionSheet } from '#/ui/kit/sheets/ActionSheet'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { OverChip } from '#/ui/kit/text/OverChip'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { BadgeStack } from './BadgeRow'
import { Bio } from './Bio'
import { BlockedPerson } from './BlockedPerson'
import { badgesByIds } from './badgesByIds'
import { rememberCardPlace } from './cardMorph'
import { PersonCard } from './PersonCard'
import { type OverPerson, PersonSheets } from './PersonSheets'
import { PostTiles } from './PostTiles'
import { ProfileActionBar } from './ProfileActionBar'
import { ProfileStats } from './ProfileStats'
import { SharedInterests } from './SharedInterests'
import { useMuteAction } from './useMuteAction'

/** Shows the person given to `openPersonSheet`, above the current screen. */
export function PersonSheet() {
  const { person, ...options } = usePersonSheet()
  const isHere = useIsOverItsScreen(person)
  // Keeps the content while the sheet closes.
  const [shown, setShown] = useState(person)
  const isBlocked = useIsBlocked()
  /** Somebody who is blocked in the sheet doesn't change it while it closes. */
  const [wasBlocked, setWasBlocked] = useState(false)
  if (person && person !== shown) {
    setShown(person)
    setWasBlocked(isBlocked(person.id))
  }
  if (shown && wasBlocked && isBlocked(shown.id))
    return (
      <Sheet open={!!person && isHere} onClose={closePersonSheet} title={shown.name}>
        <BlockedPerson person={shown} />
      </Sheet>
    )
  return shown && <OpenPerson key={shown.id} person={shown} open={!!person && isHere} aside={!!person && !isHere} {...options} />
}

/**
 * The sheet is hidden while another screen covers its own, and returns with it. Navigating to its screen anew closes it, even from within
 * the sheet.
 */
function useIsOverItsScreen(person: Person | null): boolean {
  const { pathname, key } = useLocation()
  const way = useNavigationType()
  const [opened, setOpened] = useState({ person, pathname, key, hasRested: false })
  if (person !== opened.person) setOpened({ person, pathname, key, hasRested: false })
  const isHere = pathname === opened.pathname
  if (!isHere && !opened.hasRested) setOpened({ ...opened, hasRested: true })
  const returns = isHere && opened.hasRested
  if (returns && way === 'POP') setOpened({ ...opened, hasRested: false })
  const isNewVisit = returns ? way !== 'POP' : isHere && way === 'PUSH' && key !== opened.key
  useEffect(() => {
    if (isNewVisit) closePersonSheet()
  }, [isNewVisit])
  const closeOverMatch = useEffectEvent(() => {
    if (isHere) closePersonSheet()
  })
  // When the user returns from the opponent's profile to a running match, the sheet would cover the board, and back wouldn't close it.
  useEffect(() => usePlayedMatch.subscribe(({ id }) => id !== null && closeOverMatch()), [])
  return isHere && !isNewVisit
}

const preloadProfilePage = () => void import('./ProfilePage').catch(() => {})

interface OpenPersonProps extends PersonSheetOptions {
  person: Person
  open: boolean
  /** Another screen covers the sheet. */
  aside: boolean
}

function OpenPerson({ person: given, open, aside, distanceKm, onLike, onGift }: OpenPersonProps) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { pathname } = useLocation()
  const { around, social } = useFlavor()
  const gold = useWalletStore((wallet) => wallet.gold)
  const muteAction = useMuteAction(given)
  const { person: latest, failure } = useUser(given.id, given, open)
  const person = latest ?? given
  const posts = useUserPosts(open && social ? given.id : null)
  const suggestion = useGiftSuggestions(open ? given : null)
  const [over, setOver] = useState<OverPerson | 'menu'>(null)
  // Both sheets close at once when a match begins. The next time, this one opens alone.
  if (over && !open && !aside) setOver(null)
  const [askToBlock, question] = useAskToBlock()
  /**
   * The sheet is invisible from the tap on, because its closing animation would cover the page. It reappears if the user goes back before
   * the page is ready.
   */
  const [becomesPage, becomePage] = useTransition()
  const card = useRef<HTMLDivElement>(null)

  // Preloads the profile page, which opens from the card.
  useEffect(() => {
    if (open) preloadProfilePage()
  }, [open])

  function openProfile(): void {
    const path = `/u/${given.id}`
    if (pathname === path) {
      closePersonSheet()
      return
    }
    if (card.current) rememberCardPlace(given.id, card.current)
    becomePage(() => navigate(path, { state: { person } }))
  }

  if (failure === 'gone')
    return (
      <Sheet open={open} onClose={closePersonSheet} title={given.name}>
        <EmptyState small title={t('profile.gone')} />
      </Sheet>
    )

  const badges = badgesByIds(person.badges)
  const shared = sharedInterests(person).length
  const unseen = becomesPage ? 'invisible' : undefined
  return (
    <>
      <Sheet
        open={open || aside}
        aside={aside || !!over}
        onClose={closePersonSheet}
        size={1}
        fade={false}
        title={person.name}
        header={null}
        backdropClassName={unseen}
        // The sheet's handle covers the photo.
        className={`${unseen ?? ''} *:first:absolute *:first:inset-x-0 *:first:top-0 *:first:z-1 [&>:first-child_span]:bg-white/70`}
        footer={
          <ProfileActionBar
            person={person}
            hearts={around}
            giftArt={suggestion.now && <GiftButtonArt now={suggestion.now} />}
            onLike={onLike && (() => onLike(given))}
            onGift={() => {
              const gift = suggestion.now?.gift.id ?? null
              if (onGift) onGift(given, gift)
              else setOver({ gift })
            }}
          />
        }
      >
        <div className="-mx-5 flex min-h-full flex-col">
          <div ref={card} className="flex flex-1 flex-col">
            <PersonCard
              person={person}
              distanceKm={distanceKm}
              photos={photoSlots(person.photos, gold)}
              fill
              className="rounded-t-sheet"
              corner={
                <RoundButton look="over" size="sm" label={t('profile.more')} onClick={() => setOver('menu')}>
                  <Ellipsis size={20} />
                </RoundButton>
              }
              extra={
                <>
                  {person.online && (
                    <OverChip>
                      <span className="size-1.5 rounded-full bg-live" />
                      {t('around.online')}
                    </OverChip>
                  )}
                  {suggestion.received > 0 && (
                    <OverChip>
                      <Gift size={13} aria-label={t('profile.gifts')} />
                      {num(suggestion.received)}
                    </OverChip>
                  )}
                </>
              }
            />
          </div>
          <div className="flex flex-col gap-3.5 px-5 pt-3.5">
            <ProfileStats
              person={person}
              className="border-line border-b pb-3.5"
              more={badges.length ? { label: t('profile.badges'), value: <BadgeStack badges={badges} />, onClick: openProfile } : undefined}
            />
            <Bio person={person} />
            {around && person.interests.length > 0 && (
              <div>
                <p className="small mb-2 flex items-center gap-1.5 text-ink-muted">
                  <Sparkles size={15} className="text-love" aria-hidden="true" />
                  {shared ? t('profile.shared.n', { n: num(shared) }) : t('profile.shared.none')}
                </p>
                <SharedInterests person={person} />
              </div>
            )}
            {posts.length > 0 && (
              <div>
                <h3 className="h3 mb-2">{t('profile.posts')}</h3>
                <PostTiles posts={posts} shown={3} loadMore={() => loadMoreUserPosts(given.id)} className="h-21" />
              </div>
            )}
            <Button variant="tonal" block trailing={<ChevronRight size={18} className="mirror" />} onClick={openProfile}>
              {t('profile.open')}
            </Button>
          </div>
        </div>
      </Sheet>
      <ActionSheet
        open={open && over === 'menu'}
        onClose={() => setOver(null)}
        title={person.name}
        actions={[
          muteAction,
          { label: t('profile.report'), icon: <Flag size={19} />, danger: true, onPress: () => setOver('report') },
          {
            label: t('profile.block'),
            icon: <Ban size={19} />,
            danger: true,
            onPress: async () => (await askToBlock(person)) && closePersonSheet(),
          },
        ]}
      />
      <PersonSheets
        person={person}
        open={over === 'menu' || !open ? null : over}
        onClose={() => setOver(null)}
        onBlock={() => blockUser(person)}
        onBlocked={closePersonSheet}
      />
      {question}
    </>
  )
}
