import { issueRewardCard } from '../../server/routes/rewardCards'
import { type Deeds, pickNth, unblockedPeople } from './deed'

/** `noteTap` counts the taps on things that can be bought several times, because each payment needs a tap. */
export const withMoney: Deeds = {
  buysDice: async ({ app }) => {
    await app.buyLudoItem('dice', { id: 'obsidian', price: 450, currency: 'coin' })
  },
  buysFace: ({ app }) => {
    app.useWalletStore.getState().buyAvatar('av-27', 900, 'coin')
  },
  buysReaction: ({ app }, n) => {
    app.useReactionsStore.getState().buy(pickNth(['cool', 'love'] as const, n)!)
  },
  rentsForCoins: (phone, _, { noteTap }) => {
    noteTap(phone)
    phone.app.useStyleStore.getState().rent('aura.glow', '')
  },
  rentsForGems: (phone, _, { noteTap }) => {
    noteTap(phone)
    phone.app.useStyleStore.getState().rent('name.gold', '')
  },
  swapsGems: (phone, _, { noteTap }) => {
    noteTap(phone)
    void phone.app.exchangeGems(1)
  },
  givesGift: async (phone, n, { noteTap }) => {
    const id = pickNth(unblockedPeople(phone), n)
    if (!id) return
    noteTap(phone)
    await phone.app.sendGift(id, pickNth(['tea', 'rose'], n >> 4)!)
  },
  wishes: async ({ app }, n) => {
    const gift = pickNth(['tea', 'rose', 'cake'], n)!
    if (!(await app.loadMyWishes())) return
    const { wishes } = app.useGiftsStore.getState()
    void app.saveWishes(wishes.includes(gift) ? wishes.filter((wish) => wish !== gift) : [...wishes, gift])
  },
  claims: async ({ app }, n) => {
    await app.sendMissionEvent('radar.open')
    const id = pickNth(app.useMissionsStore.getState().claim, n)
    if (id) void app.claimMission(id)
  },
  opensChest: async ({ app }) => {
    await app.openMissionChest()
  },
  /** The card comes from the moderators. */
  opensPrizeCard: async ({ app, user }, n, { server: { standIn } }) => {
    issueRewardCard(
      standIn.world,
      user,
      pickNth(
        [
          { kind: 'coin', amount: 70 },
          { kind: 'gem', amount: 3 },
          { kind: 'code', off: {} },
        ] as const,
        n,
      )!,
    )
    await app.loadRewardCards(true)
    const card = pickNth(app.useRewardCardsStore.getState().cards ?? [], n >> 4)
    if (card) await app.scratchRewardCard(card.id)
  },
  spins: async ({ app }) => {
    await app.spinWheel(0)
    app.applySpinResult()
  },
}
