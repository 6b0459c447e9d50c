import { ArrowLeft, Gift, HandHeart, MessageCircle, User } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { isCapped, useMessages } from '#/messages/store/messagesStore'
import { OPEN_ERROR, openThreadWith } from '#/messages/store/openThreadWith'
import { useOutbox } from '#/messages/store/send/outboxStore'
import { threadById } from '#/messages/store/threads'
import { canSend } from '#/messages/thread/threadView'
import { GiftSheet } from '#/rewards/gifts/GiftSheet'
import { markGiftThanked, readThankedGifts } from '#/rewards/gifts/thankedGifts'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useNavigate } from '#/ui/navigation/useNavigate'

interface GiftActionButtonProps {
  icon: ReactNode
  label: string
  on?: boolean
  disabled?: boolean
  onClick: () => void
}

export const GiftActionButton = ({ icon, label, on, disabled, onClick }: GiftActionButtonProps) => (
  <PlainButton
    disabled={disabled}
    className={cn(
      'tiny flex min-h-14 min-w-0 flex-1 flex-col items-center justify-center gap-1 rounded-field px-2 py-2 font-bold transition duration-150 active:scale-95',
      on ? 'bg-brand-soft text-brand' : 'bg-surface-2 text-ink',
    )}
    onClick={onClick}
  >
    {icon}
    {label}
  </PlainButton>
)

/** Calls `takeBack` if the server refuses the message that was just written in this conversation. */
function undoIfRefused(threadId: number, takeBack: () => void): void {
  const sent = useOutbox.getState().entries.findLast((entry) => entry.threadId === threadId)
  const stop = useOutbox.subscribe(({ entries }) => {
    const entry = entries.find(({ clientId }) => clientId === sent?.clientId)
    if (entry && !entry.refused) return
    stop()
    if (entry) takeBack()
  })
}

interface GiftThanksActionsProps {
  userId: number
  /** The key of the gift's record. */
  giftKey: string
  giftName: string
  senderName: string
  senderPhoto?: string | null
  /** Closes the sheet that contains these actions. */
  onLeave: () => void
}

/** The user's possible responses to the sender of a gift: to thank, write, or give something back. */
export function GiftThanksActions({ userId, giftKey, giftName, senderName, senderPhoto, onLeave }: GiftThanksActionsProps) {
  const t = useT()
  const navigate = useNavigate()
  const [thanked, setThanked] = useState(() => readThankedGifts().has(giftKey))
  const [busy, setBusy] = useState<'thank' | 'message' | null>(null)
  const [expanded, setExpanded] = useState(false)
  const [giving, setGiving] = useState(false)

  function finishThanks(): void {
    markGiftThanked(giftKey)
    setThanked(true)
    setExpanded(false)
  }

  async function openThread(why: 'thank' | 'message'): Promise<number | null> {
    haptic('select')
    setBusy(why)
    const { id, reason } = await openThreadWith(userId)
    setBusy(null)
    if (id !== null) return id
    haptic('warning')
    pushAlert({ id: 'gift-thread', title: t(OPEN_ERROR[reason]), tone: 'info', ms: 2600 })
    return null
  }

  async function sendThanks(): Promise<void> {
    if (thanked || busy) return
    const isStillHere = guardNavigation()
    const id = await openThread('thank')
    if (id === null) return
    const thread = threadById(id)
    if (thread && isCapped(thread)) {
      haptic('warning')
      if (isStillHere()) onLeave()
      pushAlert({ id: 'gift-cap', title: t('msg.cap.out'), tone: 'info' })
      return
    }
    const words = t('gift.thanks.msg', { gift: giftName })
    if (!canSend(id, words)) return
    useMessages.getState().send(id, words)
    finishThanks()
    undoIfRefused(id, () => {
      markGiftThanked(giftKey, false)
      setThanked(false)
    })
    haptic('success')
  }

  async function openChat(): Promise<void> {
    if (busy) return
    const isStillHere = guardNavigation()
    const id = await openThread('message')
    if (id === null || !isStillHere()) return
    onLeave()
    navigate(`/messages/${id}`)
  }

  const size = 20
  return (
    <>
      <div className="flex w-full gap-2">
        {expanded ? (
          <>
            <GiftActionButton
              on
              disabled={thanked}
              icon={busy === 'thank' ? <Spinner size={size} /> : <HandHeart size={size} />}
              label={thanked ? t('gift.thanks.done') : t('gift.thanks.quick')}
              onClick={sendThanks}
            />
            <GiftActionButton
              on
              icon={<Gift size={size} />}
              label={t('gift.thanks.back')}
              onClick={() => {
                haptic('select')
                setGiving(true)
              }}
            />
            <PlainButton
              aria-label={t('common.back')}
              className="grid w-11 place-items-center rounded-field bg-surface-2 text-ink-muted active:scale-95"
              feel="select"
              onClick={() => setExpanded(false)}
            >
              <ArrowLeft size={size} className="mirror" />
            </PlainButton>
          </>
        ) : (
          <>
            <GiftActionButton
              on={thanked}
              icon={<HandHeart size={size} />}
              label={t(thanked ? 'gift.thanks.done' : 'gift.thanks')}
              onClick={() => {
                haptic('select')
                setExpanded(true)
              }}
            />
            <GiftActionButton
              icon={busy === 'message' ? <Spinner size={size} /> : <MessageCircle size={size} />}
              label={t('gift.sender.message')}
              onClick={openChat}
            />
            <GiftActionButton
              icon={<User size={size} />}
              label={t('gift.sender.profile')}
              onClick={() => {
                haptic('select')
                onLeave()
                navigate(`/u/${userId}`)
              }}
            />
          </>
        )}
      </div>
      <GiftSheet
        open={giving}
        onClose={() => setGiving(false)}
        to={String(userId)}
        toName={senderName}
        toPhoto={senderPhoto}
        onSent={finishThanks}
      />
    </>
  )
}
