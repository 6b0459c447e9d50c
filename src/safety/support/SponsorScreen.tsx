/*
 * Lists the ways to support the app: tips in gems, inviting, rating, sharing, and a proposal for
 * businesses. Tips exist only without a session and are settled locally: picking a tier opens a
 * confirmation, which takes the gems from the wallet and records them in the ledger. The proposal
 * has its own sheet, which this screen only opens and closes.
 */
import { Handshake, Heart, Star, UserPlus } from 'lucide-react'
import { useState } from 'react'
import { WEBSITE } from '#/core/build/addresses'
import { openStoreListing } from '#/core/device/distribution'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useHasSession } from '#/core/session/tokens'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { useBalances, useWalletStore } from '#/rewards/walletStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { ShareRow } from '#/ui/kit/buttons/ShareRow'
import { Card } from '#/ui/kit/Card'
import { DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Screen } from '#/ui/kit/screens/Screen'
import { ConfirmSheet } from '#/ui/kit/sheets/ConfirmSheet'
import { SponsorPitchSheet } from './SponsorPitchSheet'
import { SPONSOR_TIP_TIERS } from './sponsorship'

const ICON_SIZE = 19

/** How users can support the makers of the app. */
export function SponsorScreen() {
  const t = useT()
  // Follows the session while the screen is open, so the tips disappear as soon as the user signs
  // in.
  const live = useHasSession()
  // The pitch sheet stays mounted and only its `open` changes. It relies on this, since it detects
  // an opening by comparing `open` with the value before.
  const [pitches, setPitches] = useState(false)

  async function openStoreRating(): Promise<void> {
    const how = await openStoreListing()
    // If the store has opened, there is nothing to tell. Of the other outcomes, "failed" has its
    // own text and the rest share the one for the web.
    if (how !== 'opened')
      pushAlert({ id: 'rate-web', tone: 'info', title: t(how === 'failed' ? 'sponsor.rate.failed' : 'sponsor.rate.web') })
  }

  return (
    <Screen title={t('settings.sponsor.title')}>
      <Card className="flex flex-col items-center gap-1 px-6 py-6 text-center">
        <IconTile tone="love" className="mb-2 size-16 rounded-full">
          <Heart size={30} fill="currentColor" />
        </IconTile>
        <h2 className="h2 text-balance">{t('sponsor.head')}</h2>
        <p className="text-balance text-ink-muted">{t('sponsor.body')}</p>
      </Card>
      {/* The server doesn't support tips, so its next balance would restore the gems. */}
      {!live && <Tips />}
      <ListGroup title={t('sponsor.free')}>
        <ListRow
          icon={<UserPlus size={ICON_SIZE} />}
          title={t('sponsor.invite')}
          hint={t('sponsor.invite.hint')}
          onClick={openInviteSheet}
        />
        <ListRow
          icon={<Star size={ICON_SIZE} />}
          tone="gold"
          title={t('sponsor.rate')}
          hint={t('sponsor.rate.hint')}
          onClick={openStoreRating}
        />
        <div className="px-4 pt-3.5 pb-1.5">
          <h3 className="h3">{t('sponsor.share')}</h3>
          <p className="small pb-3 text-ink-muted">{t('sponsor.share.hint')}</p>
          <ShareRow title={t('sponsor.share.title')} text={t('sponsor.share.text')} link={`https://${WEBSITE}`} />
        </div>
      </ListGroup>
      <ListGroup title={t('sponsor.business')}>
        <ListRow
          icon={<Handshake size={ICON_SIZE} />}
          tone="success"
          title={t('sponsor.pitch')}
          hint={t('sponsor.pitch.hint')}
          onClick={() => setPitches(true)}
        />
      </ListGroup>
      <SponsorPitchSheet open={pitches} onClose={() => setPitches(false)} />
    </Screen>
  )
}

/**
 * Offers the tiers and asks for confirmation before paying. A tap on a tier only stores its price
 * and opens the sheet; the gems move in `giveGems`.
 */
function Tips() {
  const t = useT()
  const num = useNum()
  // Used only for the line below the tiers. Whether the balance is enough is decided by
  // `spendDiamonds` at the moment of paying.
  const have = useBalances().gem
  // Price and visibility are kept apart, so that closing turns { gems: 10, open: true } into {
  // gems: 10, open: false }. If closing set the price back to 0, the confirmation text would
  // change to 0 while the sheet is still disappearing. The initial 0 isn't offered to the user,
  // because the sheet opens only together with the price of a tier.
  const [tip, setTip] = useState<{ gems: number; open: boolean }>({ gems: 0, open: false })
  const { gems, open } = tip

  // Tells the confirmation sheet through its result whether the tip was paid.
  function giveGems(): boolean {
    // Reads the store when the user confirms, not when the component was rendered. The wallet goes
    // first, because its result decides everything after it: the ledger entry, the vibration and
    // the notice.
    const paid = useWalletStore.getState().spendDiamonds(gems)
    // Written only after a successful payment, so the ledger doesn't list a tip that wasn't given.
    // The amount is negative because gems leave the wallet: a tip of 10 is recorded as -10. The
    // note is stored as finished text in the language of the moment, not as a key.
    if (paid) useLedgerStore.getState().add({ kind: 'gift', amount: -gems, currency: 'gem', note: t('sponsor.log', { n: num(gems) }) })
    haptic(paid ? 'reward' : 'error')
    // An unpaid tip is explained to the user as a lack of gems.
    pushAlert(
      paid ? { id: 'tip-done', tone: 'love', title: t('sponsor.thanks') } : { id: 'tip-short', tone: 'warning', title: t('sponsor.short') },
    )
    return paid
  }

  return (
    <section>
      <h2 className="small px-1 pb-2 font-bold text-ink-muted">{t('sponsor.tip')}</h2>
      <div className="grid grid-cols-3 gap-2.5">
        {SPONSOR_TIP_TIERS.map((tier) => (
          <PlainButton
            key={tier.gems}
            className="flex flex-col items-center gap-0.5 rounded-card border border-line bg-surface px-2 py-4 shadow-elev-1 transition-transform duration-150 ease-kv active:scale-95"
            feel="select"
            onClick={() => setTip({ gems: tier.gems, open: true })}
          >
            <img src={`/gifts/${tier.art}.webp`} alt="" draggable={false} className="size-16 drop-shadow-lg" />
            <span className="small font-bold">{t(tier.label)}</span>
            <span className="small flex items-center gap-1 text-ink-muted">
              <CurrencySum currency="gem" value={tier.gems} size={15} />
            </span>
          </PlainButton>
        ))}
      </div>
      <p className="tiny px-1 pt-2 text-ink-muted">{t('sponsor.tip.have', { n: num(have) })}</p>
      <ConfirmSheet
        open={open}
        title={t('sponsor.tip')}
        icon={<DiamondArt size={38} />}
        tone="diamond"
        text={
          <>
            {t('sponsor.confirm', { n: num(gems) })} {t('sponsor.confirm.note')}
          </>
        }
        confirm={t('sponsor.confirm.do')}
        onConfirm={giveGems}
        onClose={() => setTip({ ...tip, open: false })}
      />
    </section>
  )
}
