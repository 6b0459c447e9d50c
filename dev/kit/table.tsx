/*
 * Demonstrates the pieces that games share, fed with fixed players, rewards and cards. Local state
 * picks which result screen, leave sheet or shop is open, while the reward card sheet is driven
 * through its store instead. A tap on the faces raises a counter that also restarts the reward
 * cards further down. The statements at the end fill the stores when the module loads, before the
 * component first renders.
 */
import { useState } from 'react'
import { usePick } from '#/core/i18n/hooks'
import { CoinsRewardCard } from '#/games/platform/end/CoinsRewardCard'
import { EndAvatar, EndToy } from '#/games/platform/end/EndHero'
import { EndRows } from '#/games/platform/end/EndRows'
import { EndScreen } from '#/games/platform/end/EndScreen'
import { LeaveSheet } from '#/games/platform/end/LeaveSheet'
import { LevelCard } from '#/games/platform/end/LevelCard'
import { XpRewardCard } from '#/games/platform/end/XpRewardCard'
import { FacesBar } from '#/games/platform/reactions/FacesBar'
import { FacesShop } from '#/games/platform/reactions/FacesShop'
import { REACTIONS, useReactionsStore } from '#/games/platform/reactions/gameReactions'
import { ReactionFace } from '#/games/platform/reactions/ReactionFace'
import { ReactionOverlay } from '#/games/platform/reactions/ReactionOverlay'
import { useReactionOverlay } from '#/games/platform/reactions/useReactionOverlay'
import { GameHeaderCard } from '#/games/platform/reviews/GameHeaderCard'
import { RewardCardSheet } from '#/rewards/cards/RewardCardSheet'
import { type RewardCard, useRewardCardsStore } from '#/rewards/cards/rewardCards'
import { useWalletStore } from '#/rewards/walletStore'
import { Avatar } from '#/ui/identity/Avatar'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Example, Row } from './Example'

/**
 * The order is the final ranking: index 0 is shown as first place, as the viewer and as the hero
 * of the winning screen. Index 1 is the avatar that reactions fly over, so the list needs at least
 * two entries. The pawn value is part of a sprite's file name, and done counts pieces home out of
 * 4.
 */
const ROWS = [
  { name: { fa: 'شما', en: 'You' }, color: '#3577f2', pawn: 'blue', done: 4, src: '/people/m05.webp' },
  { name: { fa: 'لیلا', en: 'Leila' }, color: '#2fb350', pawn: 'green', done: 3, src: '/people/w03.webp' },
  { name: { fa: 'آرش', en: 'Arash' }, color: '#f2ab0c', pawn: 'yellow', done: 2, src: '/people/m08.webp' },
]

/**
 * One day in milliseconds, the unit of Date.now(): 24 × 60 × 60 × 1000.
 */
const DAY = 86_400_000
/**
 * The base that the other sample cards are spread from. Its expiry is computed once at module
 * load, so it falls a day after the page loaded and doesn't move with renders.
 */
const CARD: RewardCard = {
  id: 1,
  state: 'new',
  seen: true,
  segment: 'active',
  minutes: 30,
  code: null,
  expiresAt: Date.now() + DAY,
  endsAt: null,
  prize: { kind: 'coin', amount: 150, note: null },
}
/**
 * Ids must be unique and not zero: they are React keys, they are what the store's open field
 * points to, and the query check at the end treats 0 as no card. The third card overrides endsAt
 * to 30 × 60,000 = 1,800,000 ms after load but keeps the one-day expiresAt of the base.
 */
const CARDS: RewardCard[] = [
  CARD,
  { ...CARD, id: 2, state: 'landed', segment: 'new', prize: { kind: 'goldDays', amount: 3, note: null } },
  {
    ...CARD,
    id: 3,
    state: 'running',
    segment: 'ending',
    code: 'KIV-48213',
    endsAt: Date.now() + 30 * 60_000,
    prize: { kind: 'code', amount: 250_000, note: null },
  },
]

/** The pieces that all games share: faces, result screens, rewards. */
export default function Table() {
  const pick = usePick()
  // Starts from the query's open parameter, or null. The values that open something are 'first',
  // 'lost', 'leave' and 'shop'; other text shows nothing.
  const [shown, setShown] = useState(new URLSearchParams(location.search).get('open'))
  // Passed to every face, and also built into the keys of the coins and XP cards. Going from 0 to
  // 1 turns coins0 into coins1, so React mounts a new card and its delayed entrance plays again.
  // LevelCard has no such key and stays mounted.
  const [beat, setBeat] = useState(0)
  // The bar calls push with the chosen face, and the overlay on the avatar draws flights. Both
  // must use this one hook call, or sent faces would never reach the overlay.
  const [flights, push] = useReactionOverlay()
  const closeSheet = () => setShown(null)
  // Both result screens share these, and both actions just close, since no game runs here to
  // replay or leave. Built during render because the labels depend on the language.
  const buttons = {
    main: { label: pick({ fa: 'بازی دوباره', en: 'Play again' }), onClick: closeSheet },
    leave: { label: pick({ fa: 'بازگشت', en: 'Back' }), onClick: closeSheet },
  }
  // The result screens are mounted only while shown, so each opening starts them afresh.
  // LeaveSheet and FacesShop stay mounted and get an open flag instead.
  return (
    <>
      <Example title="ReactionFace" note="each moves when it is tapped">
        <PlainButton className="grid grid-cols-5 gap-4" onClick={() => setBeat(beat + 1)}>
          {REACTIONS.map((id) => (
            <ReactionFace key={id} id={id} beat={beat} className="size-14 text-[40px]" />
          ))}
        </PlainButton>
      </Example>
      <Example title="FacesBar, ReactionOverlay">
        <span className="relative self-center">
          <Avatar src={ROWS[1]!.src} size="lg" />
          <ReactionOverlay items={flights} />
        </span>
        <FacesBar
          entrance
          onSend={(id) => push(id, { from: { x: 0, y: 90 }, by: ROWS[0] && { color: ROWS[0].color, src: ROWS[0].src } })}
          onShop={() => setShown('shop')}
        />
      </Example>
      <Example title="GameHeaderCard">
        <Row>
          <GameHeaderCard game="football" withName />
        </Row>
      </Example>
      <Example title="EndScreen">
        <Row>
          <Button onClick={() => setShown('first')}>First place</Button>
          <Button onClick={() => setShown('lost')}>Lost</Button>
          <Button onClick={() => setShown('leave')}>LeaveSheet</Button>
        </Row>
      </Example>
      <Example title="CoinsRewardCard, XpRewardCard, LevelCard">
        <CoinsRewardCard key={`coins${beat}`} coins={50} delay={420} />
        <XpRewardCard key={`xp${beat}`} xpBefore={58_800} gained={900} delay={640} />
        <LevelCard xp={58_800} />
      </Example>
      <Example title="RewardCardSheet">
        <Row>
          {CARDS.map(({ id, state }) => (
            <Button key={id} onClick={() => useRewardCardsStore.setState({ cards: CARDS, open: id })}>
              {state}
            </Button>
          ))}
        </Row>
      </Example>

      {shown === 'first' && (
        <EndScreen
          outcome="win"
          hero={<EndAvatar src={ROWS[0]!.src} color={ROWS[0]!.color} crown />}
          word={pick({ fa: 'نفر اول', en: 'First place' })}
          line={pick({ fa: 'همهٔ میز را بردید.', en: 'You took the whole table.' })}
          coins={50}
          xp={{ before: 58_800, gained: 900 }}
          buttons={buttons}
        >
          <EndRows
            rows={ROWS.map(({ name, color, pawn, done, src }, k) => ({
              key: k,
              place: k + 1,
              name: pick(name),
              color,
              src,
              me: k === 0,
              line: pick({ fa: `${done} از ۴ به خانه`, en: `${done} of 4 home` }),
              toy: <img src={`/game/ludo/sprites/pawn_${pawn}.webp`} alt="" className="h-11" />,
            }))}
          />
        </EndScreen>
      )}
      {shown === 'lost' && (
        <EndScreen
          outcome="lose"
          hero={<EndToy src="/toys/die-5.webp" size={112} />}
          word={pick({ fa: 'باختید', en: 'You lost' })}
          coins={5}
          xp={{ before: 58_800, gained: 15 }}
          buttons={buttons}
        />
      )}
      <LeaveSheet
        open={shown === 'leave'}
        onClose={closeSheet}
        title={pick({ fa: 'از بازی بیرون می‌روید؟', en: 'Leave the game?' })}
        stay={pick({ fa: 'ادامهٔ بازی', en: 'Keep playing' })}
        ways={[
          { label: pick({ fa: 'ادامه برای بعد', en: 'Finish later' }), onClick: async () => closeSheet() },
          { label: pick({ fa: 'تسلیم', en: 'Surrender' }), loses: true, onClick: async () => closeSheet() },
        ]}
      />
      <FacesShop open={shown === 'shop'} onClose={closeSheet} />
      <RewardCardSheet />
    </>
  )
}

/**
 * A missing parameter gives Number(null), which is 0, and text that isn't a number gives NaN. Both
 * are falsy, so the next line skips them; card=2 opens the second card.
 */
const asked = Number(new URLSearchParams(location.search).get('card'))
// Cards and the open id are set together, so the sheet never sees an id before the list it belongs
// to.
if (asked) useRewardCardsStore.setState({ cards: CARDS, open: asked })
// Set at module level rather than in the component, so a re-render doesn't put the balance back to
// 100 after the demo has changed it.
useWalletStore.setState({ coins: 100 })
useReactionsStore.setState({ owned: ['dog', 'love', 'cool'] })
