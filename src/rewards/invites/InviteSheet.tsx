/*
 * Puts the whole invitation together in one sheet: the ladder, pending friends, the user's code
 * with ways to copy and share it, and the entry of someone else's code. The data is read from the
 * invite store, which is loaded again through `syncInvite` when the sheet is open. Without a code,
 * the sharing parts stay hidden and a message may explain why. FlipCard turns between the next
 * reward and a QR code of the same link that is copied and shared.
 */
import { Info, QrCode as QrSign, Undo2 } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { useSessionStore } from '#/core/session/sessionStore'
import { useHasSession } from '#/core/session/tokens'
import { Button } from '#/ui/kit/buttons/Button'
import { CopyButton } from '#/ui/kit/buttons/CopyButton'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { ShareRow } from '#/ui/kit/buttons/ShareRow'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { QrCode } from '#/ui/kit/pictures/QrCode'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Progress } from '#/ui/kit/screens/Progress'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useBriefly } from '#/ui/kit/useBriefly'
import { useBackClose } from '#/ui/navigation/backStack'
import { useCloseOnLeave } from '#/ui/navigation/navigation'
import { InviteLadder } from './InviteLadder'
import { InviteRewardIcon, InviteRewardText } from './InviteReward'
import { InviteRulesSheet } from './InviteRulesSheet'
import { InviterCode } from './InviterCode'
import { referralLink } from './inviteLinks'
import { useInviteSheet } from './inviteSheetStore'
import { ladderDiamonds, syncInvite, useInviteStore } from './inviteStore'
import { nextInviteReward } from './nextInviteReward'
import { PendingInvites } from './PendingInvites'
import './inviteSheet.css'

/**
 * `as const` keeps the exact names as types instead of widening them to plain strings.
 */
const WAYS = ['telegram', 'whatsapp', 'instagram', 'sms', 'more'] as const

/** The rewards for inviting friends, the user's code, and the ways to share it. */
export function InviteSheet() {
  const t = useT()
  // Open state lives in a store, so code outside this component can open the sheet. `hide` is used
  // both for closing by hand and for closing when the user leaves.
  const { open, hide } = useInviteSheet()
  useCloseOnLeave(open, hide)
  const { code, qualified, ladder, ladderTail } = useInviteStore()
  const [rules, setRules] = useState(false)
  // Copying and sharing report their failures through this one flag, so both show the same message
  // under the code. A copy that succeeds sets it to false and so removes an earlier failure.
  const [failed, sayFailed] = useBriefly<boolean>(2600)
  const text = t('invite.text')
  const username = useSessionStore((session) => session.username)
  // The copy button, the share row and the QR code all get this link, so they can't differ from
  // each other.
  const link = referralLink(code, username)

  // Loaded at the start, but friends may have joined since.
  const { failed: isUnread, reload } = useLoad(open && syncInvite, [])
  // Without a code there are three cases. A user with an account whose load failed can retry, a
  // user without an account gets an explanation, and while the first load is still running neither
  // is shown.
  const hasAccount = useHasSession()

  // The header's empty third column is as wide as the button's column, which keeps the title
  // centred. The rules sheet stands beside this sheet, not inside it, and `open && rules` makes it
  // close together with this one.
  return (
    <>
      <Sheet
        tall
        tone="grouped"
        open={open}
        onClose={hide}
        title={t('invite.title')}
        header={
          <div className="grid grid-cols-[36px_1fr_36px] items-center px-4 pb-3">
            <IconButton label={t('invite.rules')} className="rounded-full" onClick={() => setRules(true)}>
              <Info size={20} />
            </IconButton>
            <h2 className="h2 text-center">{t('invite.title')}</h2>
          </div>
        }
      >
        <div className="flex flex-col gap-5">
          <InviteLadder invited={qualified} rewards={ladder} tail={ladderTail} />
          <PendingInvites />
          {!code && hasAccount && isUnread && <OfflineState onRetry={reload} />}
          {!code && !hasAccount && <p className="text-center text-ink-muted">{t('invite.alone')}</p>}
          {code && <FlipCard code={code} link={link} />}
          <div className={cn(!code && 'hidden')}>
            <div className="flex gap-2.5">
              <bdi
                dir="ltr"
                className="h2 grid h-13 min-w-0 flex-1 place-items-center rounded-field border-[1.5px] border-brand/40 border-dashed bg-surface tracking-[0.2em]"
              >
                {code}
              </bdi>
              <CopyButton
                bare
                variant="primary"
                size="lg"
                className="w-13 px-0"
                label={t('invite.copy')}
                text={`${text} ${link}`}
                onCopy={(done) => sayFailed(!done)}
              />
            </div>
            {failed && (
              <p role="alert" className="small pt-2 text-center text-danger">
                {t('invite.copy.failed')}
              </p>
            )}
          </div>
          <div className={cn(!code && 'hidden')}>
            <h3 className="small pb-2.5 text-center text-ink-muted">{t('invite.send')}</h3>
            <ShareRow title="Kivora" text={text} link={link} ways={WAYS} onRefused={() => sayFailed(true)} />
          </div>
          <InviterCode />
        </div>
      </Sheet>
      <InviteRulesSheet open={open && rules} onClose={() => setRules(false)} />
    </>
  )
}

/** The reward for the next friend. The back shows the link as a QR code for someone nearby. */
function FlipCard({ code, link }: { code: string; link: string }) {
  const t = useT()
  const [flipped, setFlipped] = useState(false)
  // The wrapper is scrolled into view, not the turning card inside it. Its scroll margin of 24 px
  // leaves room for the button, which hangs 18 px below the edge.
  const card = useRef<HTMLDivElement>(null)
  // While the back is showing, going back turns the card over first instead of closing the sheet.
  useBackClose(flipped, () => setFlipped(false))
  return (
    <div ref={card} className="relative mb-4 scroll-my-6">
      <div className="flip-card" data-flipped={flipped || undefined}>
        <Face hidden={flipped}>
          <NextReward />
        </Face>
        <Face hidden={!flipped}>
          <QrCode value={link} size={172} label={t('invite.qr', { code })} />
          <span className="small text-ink-muted">{t('invite.qr.hint')}</span>
        </Face>
      </div>
      <Button
        size="sm"
        className="-bottom-4.5 -translate-x-1/2 absolute left-1/2 rounded-full bg-surface shadow-elev-1"
        icon={flipped ? <Undo2 size={16} className="mirror" /> : <QrSign size={16} />}
        onClick={() => {
          haptic('light')
          // `flipped` keeps the value of this render even after the setter is called. The check
          // below therefore still sees the old side, and scrolls only when the QR code is about to
          // appear.
          setFlipped(!flipped)
          // A QR code that is partly hidden can't be scanned.
          if (!flipped) card.current!.scrollIntoView({ block: 'nearest', behavior: scrollBehavior() })
        }}
      >
        {t(flipped ? 'invite.qr.hide' : 'invite.qr.show')}
      </Button>
    </div>
  )
}

/**
 * Both faces stay mounted so that the card can turn. `inert` takes the one facing away out of the
 * tab order and away from screen readers, which would otherwise reach its hidden content.
 */
const Face = ({ hidden, children }: { hidden: boolean; children: ReactNode }) => (
  <div
    inert={hidden}
    className="flex flex-col items-center justify-center gap-2.5 rounded-card border border-line bg-surface px-4 pt-5 pb-8 text-center shadow-elev-1"
  >
    {children}
  </div>
)

function NextReward() {
  const t = useT()
  const num = useNum()
  const { qualified, diamonds, referrerDiamonds, ladder, ladderTail } = useInviteStore()
  // Progress counts from the previous reward, not from zero: with `from` 3, `to` 5 and 4 qualified
  // friends, the bar shows 1 of 2. The limits in the markup keep the value from going below 0 and
  // the maximum from being 0. Without a next reward, the closing text appears only if the ladder
  // has rungs.
  const next = nextInviteReward(ladder, ladderTail, qualified)
  // With at least one qualified friend this is the user's own `diamonds` figure. Before that it is
  // what could be earned, shown after "up to" wording: the ladder's total, or the payment per
  // friend if that total is 0.
  const gems = qualified ? diamonds : ladderDiamonds(ladder) || referrerDiamonds
  return (
    <>
      {next ? (
        <>
          <span className="grid size-17 place-items-center rounded-full bg-surface-2">
            <InviteRewardIcon reward={next.reward} scale={1.7} />
          </span>
          <span>
            <InviteRewardText reward={next.reward} size={20} className="h1" />
            <span className="small block text-ink-muted">{t(next.repeating ? 'invite.next.again' : 'invite.next.title')}</span>
          </span>
          <Progress
            aria-label={t('invite.next.title')}
            value={Math.max(0, qualified - next.from)}
            max={Math.max(1, next.to - next.from)}
            className="max-w-56"
          />
          <span className="small font-bold">{t('invite.next.need', { n: num(next.need) })}</span>
        </>
      ) : (
        ladder.length > 0 && <span className="h2">{t('invite.next.done')}</span>
      )}
      <span className="tiny flex flex-wrap items-center justify-center gap-1 text-ink-muted">
        {qualified ? `${t('invite.sub.n', { n: num(qualified) })} ·` : gems > 0 && t('invite.sub.upTo')}
        {gems > 0 && <CurrencySum currency="gem" value={gems} size={15} after />}
        {!qualified && ladderTail && `· ${t('invite.sub.endless')}`}
      </span>
    </>
  )
}
