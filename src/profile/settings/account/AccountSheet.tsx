/*
 * Shows a signed-in user their addresses, username, verification state and ways to leave, and
 * shows a guest what they have and how to keep or leave it. The session store decides which of the
 * two views appears, and its changes reach the rows directly. Edits happen in child sheets beside
 * this one, chosen by one piece of state. Leaving takes two steps: a tap shows a warning and what
 * is still unsent, and only its confirmation closes the sheet, signs out and plays the farewell.
 */
import { AtSign, BadgeCheck, Camera, LogOut, Mail, MailPlus, PhoneIcon, RotateCcw, Smartphone, UserRound } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useProfileStore, type VerifyState } from '#/account/profileStore'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { UsernameSheet } from '#/account/UsernameSheet'
import { haptic } from '#/core/device/haptics'
import { useLocale, useT } from '#/core/i18n/hooks'
import { hasAccount, needsRecovery, useSessionStore } from '#/core/session/sessionStore'
import { signOut } from '#/core/session/signOut'
import { maskIdentity, type SignInIdentity } from '#/core/signIn/identity'
import { formatDay } from '#/core/text/dates'
import { Remaining } from '#/safety/leaving/Remaining'
import { useSendBeforeLeaving } from '#/safety/leaving/useSendBeforeLeaving'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { type FarewellKind, playFarewell } from '../farewell'
import { type IdentityChange, IdentityChangeSheet } from './IdentityChangeSheet'

const ICON_SIZE = 19

type Child = IdentityChange | 'username'

interface AccountSheetProps {
  open: boolean
  onClose: () => void
}

/** The user's sign-in address, username, and ways to sign out. For guests, it explains what a guest account is. */
export function AccountSheet({ open, onClose }: AccountSheetProps) {
  const t = useT()
  // A guest can have a user id too, so the id alone doesn't prove a full account; `guestAt` must
  // also be null.
  const isFull = useSessionStore(({ userId, guestAt }) => userId !== null && guestAt === null)
  // One value instead of a flag for each sheet, so at most one child sheet is open at a time.
  // While it is set, the account sheet is told to step aside.
  const [child, setChild] = useState<Child | null>(null)
  const closeChild = () => setChild(null)

  return (
    <>
      <Sheet open={open} aside={!!child} onClose={onClose} title={t('account.title')} tone="grouped">
        {isFull ? <FullAccount onOpen={setChild} onClose={onClose} /> : <GuestAccount onClose={onClose} />}
      </Sheet>
      <IdentityChangeSheet
        open={open && (child === 'identity' || child === 'recovery')}
        mode={child === 'recovery' ? 'recovery' : 'identity'}
        onClose={closeChild}
        onDone={closeChild}
      />
      <UsernameSheet open={open && child === 'username'} onClose={closeChild} />
    </>
  )
}

/**
 * Reports the wanted child sheet through `onOpen` instead of opening it, because those sheets are
 * siblings of the one this content sits in.
 */
function FullAccount({ onOpen, onClose }: { onOpen: (child: Child) => void; onClose: () => void }) {
  const t = useT()
  const locale = useLocale()
  const { identity, username, recovery, recoveryAt } = useSessionStore()
  // False without any identity as well. Such a user gets the email row with the "none" hint and a
  // badge, and no recovery group, which is only for people who sign in by phone.
  const byPhone = identity?.channel === 'phone'
  // Isolates the address from the surrounding text, so that it reads left to right in a
  // right-to-left language too. The parameter hides the outer `identity`, because the recovery
  // address is shown through this function as well.
  const maskedAddress = (identity: SignInIdentity) => <bdi dir="ltr">{maskIdentity(identity)}</bdi>
  return (
    <div className="flex flex-col gap-5">
      <ListGroup title={t('account.group.identity')}>
        <ListRow
          icon={byPhone ? <PhoneIcon size={ICON_SIZE} /> : <Mail size={ICON_SIZE} />}
          title={t(byPhone ? 'account.phone' : 'account.email')}
          hint={identity ? maskedAddress(identity) : t('account.email.none')}
          wrap
          badge={!identity && t('account.recovery.cta')}
          value={t('me.edit')}
          onClick={() => onOpen('identity')}
        />
        <ListRow
          icon={<AtSign size={ICON_SIZE} />}
          title={t('username.title')}
          hint={username ? <bdi dir="ltr">@{username}</bdi> : t('account.username.none')}
          value={t('me.edit')}
          onClick={() => onOpen('username')}
        />
      </ListGroup>
      {byPhone && (
        <ListGroup title={t('account.group.recovery')}>
          <ListRow
            icon={recovery ? <Mail size={ICON_SIZE} /> : <MailPlus size={ICON_SIZE} />}
            title={recovery ? maskedAddress(recovery) : t('account.recovery.set')}
            hint={recovery && recoveryAt ? t('account.recovery.at', { d: formatDay(recoveryAt, locale) }) : t('account.recovery.why')}
            wrap
            badge={!recovery && t('account.recovery.cta')}
            value={t('me.edit')}
            onClick={() => onOpen('recovery')}
          />
        </ListGroup>
      )}
      <VerifyRow onClose={onClose} />
      <Leave onClose={onClose} onRecovery={() => onOpen('recovery')} />
    </div>
  )
}

/**
 * The Record type demands an entry for each VerifyState, so a newly added state doesn't compile
 * until it has a sign. It also needs its two `account.verify.…` texts.
 */
const VERIFY_SIGNS: Record<VerifyState, ReactNode> = {
  none: <Camera size={ICON_SIZE} />,
  pending: <Camera size={ICON_SIZE} />,
  verified: <VerifiedBadge size={22} />,
  retry: <RotateCcw size={ICON_SIZE} />,
  rejected: <RotateCcw size={ICON_SIZE} />,
}

function VerifyRow({ onClose }: { onClose: () => void }) {
  const t = useT()
  const navigate = useNavigate()
  const state = useProfileStore((profile) => profile.verify.state)
  // Used twice in the row: as its value, and as its badge in the two states where the user has
  // something to do, `none` and `retry`.
  const action = t(state === 'none' ? 'setup.verify.start' : 'me.edit')
  return (
    <ListGroup title={t('account.group.verify')}>
      <ListRow
        icon={VERIFY_SIGNS[state]}
        tone="love"
        title={t(`account.verify.${state}`)}
        hint={t(`account.verify.${state}.sub`)}
        wrap
        badge={(state === 'none' || state === 'retry') && action}
        value={action}
        onClick={() => {
          onClose()
          navigate('/setup?step=verify')
        }}
      />
    </ListGroup>
  )
}

/**
 * The deletion sheet plays the `delete` farewell itself after its request to the server, so that
 * kind can't be passed to the function below.
 */
type Way = Exclude<FarewellKind, 'delete'>

/** Signing out of a guest account doesn't remove it from this phone, because the phone is the only way back into it. */
async function signOutWithFarewell(way: Way, onClose: () => void): Promise<void> {
  haptic('warning')
  onClose()
  // `guestOut` is signed out like `signOut` and differs only in its farewell, which still gets the
  // original `way`. The farewell is handed over as a callback, so signOut decides when it plays.
  await signOut(way === 'forget' ? 'forget' : 'signOut', () => playFarewell(way))
}

/**
 * Replaces its rows by the warning as soon as `way` is set, and Cancel brings the rows back by
 * setting it to null.
 */
function Leave({ onClose, onRecovery }: { onClose: () => void; onRecovery: () => void }) {
  const t = useT()
  // Whether this phone remembers the account. If it doesn't, the row for removing it is left out,
  // and the texts point to the password instead.
  const isKnown = useSessionStore((session) => session.known !== null)
  const lacksRecovery = useSessionStore(needsRecovery)
  const [way, setWay] = useState<'signOut' | 'forget' | null>(null)
  // Without a recovery address, removing the account from the phone needs the strongest warning.
  // For example, a user with only a phone number who taps "forget" gets `account.forget.recovery`
  // and a button to add an address first, while the same user tapping "sign out" gets the usual
  // warning. Once an address is added, the store turns this false and the button disappears.
  const isLost = way === 'forget' && lacksRecovery
  if (way)
    return (
      <ListGroup title={t('account.group.leave')}>
        <SureToLeave
          warning={t(
            isLost ? 'account.forget.recovery' : way === 'signOut' && !isKnown ? 'account.signOut.warn.password' : `account.${way}.warn`,
          )}
          confirm={t(`account.${way}.confirm`)}
          onConfirm={() => void signOutWithFarewell(way, onClose)}
          onCancel={() => setWay(null)}
        >
          {isLost && (
            <Button variant="primary" block onClick={onRecovery}>
              {t('account.recovery.first')}
            </Button>
          )}
        </SureToLeave>
      </ListGroup>
    )
  return (
    <ListGroup title={t('account.group.leave')}>
      <ListRow
        icon={<LogOut size={ICON_SIZE} className="mirror" />}
        tone="neutral"
        title={t('account.signOut')}
        hint={t(isKnown ? 'account.signOut.sub' : 'account.signOut.sub.password')}
        wrap
        chevron={false}
        onClick={() => setWay('signOut')}
      />
      {isKnown && (
        <ListRow
          icon={<Smartphone size={ICON_SIZE} />}
          danger
          title={t('account.forget')}
          hint={t('account.forget.sub')}
          wrap
          chevron={false}
          onClick={() => setWay('forget')}
        />
      )}
    </ListGroup>
  )
}

interface SureToLeaveProps {
  warning: string
  confirm: string
  onConfirm: () => void
  onCancel: () => void
  /** An alternative, such as setting up account recovery first. */
  children?: ReactNode
}

function SureToLeave({ warning, confirm, onConfirm, onCancel, children }: SureToLeaveProps) {
  const t = useT()
  // Falsy until the hook has its answer, and the confirm button stays disabled that long. An empty
  // list is truthy, so it enables the button with the normal label; a list with two entries
  // enables it with "leave anyway".
  const left = useSendBeforeLeaving()
  const box = useRef<HTMLDivElement>(null)
  // On a small phone it opens below the visible area, and it grows once the list has loaded.
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls again when the list has loaded
  useEffect(() => void box.current?.scrollIntoView({ block: 'nearest' }), [left])
  return (
    <div ref={box} data-fresh className="flex scroll-mb-4 flex-col gap-3 p-4">
      <p role="alert" className="text-ink-muted">
        {warning}
      </p>
      {children}
      <Remaining left={left} />
      <div className="flex gap-2">
        <Button variant="danger" className="flex-1" disabled={!left} onClick={onConfirm}>
          {left?.length ? t('leave.anyway') : confirm}
        </Button>
        <Button className="flex-1" onClick={onCancel}>
          {t('common.cancel')}
        </Button>
      </div>
    </div>
  )
}

function GuestAccount({ onClose }: { onClose: () => void }) {
  const t = useT()
  const [leaving, setLeaving] = useState(false)
  // False for a guest who exists only on this phone. The warning then says that everything is
  // lost, and the offer to sign in is left out of the leaving step.
  const isKept = useSessionStore(hasAccount)
  // The sign-in prompt has its own store and isn't a child of this sheet, so this sheet is closed
  // before the prompt is shown. Both the main button and the alternative in the leaving step lead
  // here.
  function openSignIn(): void {
    onClose()
    useSignInPromptStore.getState().show('manual')
  }
  return (
    <Card className="flex flex-col items-center gap-2 p-5 text-center">
      <IconTile className="size-14 rounded-full">
        <UserRound size={26} />
      </IconTile>
      <h3 className="h2">{t('account.guest.title')}</h3>
      <p className="text-balance text-ink-muted">{t('account.guest.body')}</p>
      {leaving ? (
        <SureToLeave
          warning={t(isKept ? 'account.guest.signOut.warn' : 'account.guest.signOut.warn.lost')}
          confirm={t('account.signOut.confirm')}
          onConfirm={() => void signOutWithFarewell('guestOut', onClose)}
          onCancel={() => setLeaving(false)}
        >
          {isKept && (
            <Button variant="primary" block onClick={openSignIn}>
              {t('account.guest.email')}
            </Button>
          )}
        </SureToLeave>
      ) : (
        <>
          <Button variant="primary" size="lg" block className="mt-3" icon={<BadgeCheck size={18} />} onClick={openSignIn}>
            {t('account.guest.cta')}
          </Button>
          <Button variant="ghost" onClick={() => setLeaving(true)}>
            {t('account.guest.signOut')}
          </Button>
        </>
      )}
    </Card>
  )
}
