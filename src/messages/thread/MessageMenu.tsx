import { Copy, Flag, Forward, type LucideIcon, Pencil, Reply, RotateCcw, Trash2 } from 'lucide-react'
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { copyText } from '#/core/device/clipboard'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { useDrafts } from '#/messages/draftsStore'
import { isForwardable } from '#/messages/kinds'
import type { ChatMessage } from '#/messages/records'
import { canWriteIn } from '#/messages/store/change/messageActions'
import { editable } from '#/messages/store/change/messageChanges'
import { myReactionOf } from '#/messages/store/change/reactions'
import { useMessages, useThread } from '#/messages/store/messagesStore'
import { serverId } from '#/messages/store/receive/merge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useBackClose } from '#/ui/navigation/backStack'
import { chatNotice } from './chatNotice'
import { flyReaction } from './flyReaction'
import { ReactionLottie } from './ReactionLottie'
import { MESSAGE_REACTIONS } from './reactionCatalogue'
import { useDeliveryState } from './Ticks'
import { useThreadTools, useThreadView } from './threadTools'
import type { MenuAnchor } from './threadView'

const GAP = 8
const MARGIN = 10

/** Places the menu above or below its message, where there is more room. It grows from the corner nearest to the message. */
function placeMenu(menu: HTMLElement, { box, message }: MenuAnchor): void {
  const { offsetTop = 0, height: seen = innerHeight, width = innerWidth } = visualViewport ?? {}
  // Some keyboards cover the page without resizing it.
  const keyboard = Number.parseFloat(document.documentElement.style.getPropertyValue('--kv-kb')) || 0
  const height = Math.min(seen, innerHeight - keyboard - offsetTop)
  const [wide, tall] = [menu.offsetWidth, menu.offsetHeight]
  const below = box.top <= offsetTop + height / 2
  const top = below ? Math.min(box.bottom + GAP, offsetTop + height - tall - MARGIN) : Math.max(offsetTop + MARGIN, box.top - tall - GAP)
  const left = message.mine ? box.right - wide : box.left
  menu.style.top = `${top}px`
  menu.style.left = `${Math.max(MARGIN, Math.min(left, width - wide - MARGIN))}px`
  menu.style.transformOrigin = `${message.mine ? '100%' : '0'} ${below ? '0' : '100%'}`
}

/**
 * For keys and screen readers: moves the focus into the menu, between its items with the arrow keys, and back to the message. If the user
 * was typing, the field keeps the focus and the keyboard stays open.
 */
function useMenuFocus(menu: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const [box, before] = [menu.current!, document.activeElement]
    if (before?.closest('[data-composer]')) return
    const findButtons = () => [...box.querySelectorAll('button')]
    findButtons()[0]?.focus({ preventScroll: true })
    const onKey = (event: KeyboardEvent) => {
      const step = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }[event.key]
      const all = findButtons()
      if (!step || !all.length) return
      event.preventDefault()
      const way = event.key.endsWith('t') && document.documentElement.dir === 'rtl' ? -step : step
      all[(all.indexOf(document.activeElement as HTMLButtonElement) + way + all.length) % all.length]?.focus()
    }
    box.addEventListener('keydown', onKey)
    return () => {
      box.removeEventListener('keydown', onKey)
      // The chosen action may have moved the focus, for example into the text field.
      if (box.contains(document.activeElement) || document.activeElement === document.body)
        (before as HTMLElement | null)?.focus?.({ preventScroll: true })
    }
  }, [menu])
}

/** The menu of a message, with its reactions and actions. */
export function MessageMenu() {
  const anchor = useThreadView(({ menu }) => menu)
  return anchor && <OpenMenu key={anchor.message.id} anchor={anchor} />
}

function OpenMenu({ anchor }: { anchor: MenuAnchor }) {
  const t = useT()
  const { id: threadId, view } = useThreadTools()
  const menu = useRef<HTMLDivElement>(null)
  const { message, box } = anchor
  const thread = useThread(threadId)
  const mayWrite = canWriteIn(thread)
  // A voice note takes the place of the text field.
  const isSpeaking = useThreadView(({ isRecording }) => isRecording)
  const hasTake = useDrafts(({ takes }) => !!takes[threadId])
  const isFromPerson = !message.mine && serverId(message) > 0 && !thread?.official && !thread?.support
  const hasFailed = useDeliveryState(message) === 'failed'
  const chosen = myReactionOf(message, thread?.official)
  const closeMenu = () => view.setState({ menu: null })

  useBackClose(true, closeMenu)
  const updatePlace = useEffectEvent(() => placeMenu(menu.current!, anchor))
  const leave = useEffectEvent(closeMenu)
  useLayoutEffect(() => updatePlace(), [])
  useMenuFocus(menu)
  useEffect(() => {
    const onKey = ({ key }: KeyboardEvent) => key === 'Escape' && leave()
    const onKeyboard = () => leave()
    const onResize = () => updatePlace()
    addEventListener('keydown', onKey)
    addEventListener('kv:keyboard', onKeyboard)
    visualViewport?.addEventListener('resize', onResize)
    return () => {
      removeEventListener('keydown', onKey)
      removeEventListener('kv:keyboard', onKeyboard)
      visualViewport?.removeEventListener('resize', onResize)
    }
  }, [])

  function chooseReaction(id: string, face: HTMLElement): void {
    haptic('select')
    if (id !== chosen) flyReaction(id, face.firstElementChild!.getBoundingClientRect(), box, message.id)
    useMessages.getState().react(threadId, message.id, id)
    closeMenu()
  }
  /** What the other user can't have seen yet disappears at once. */
  function deleteMessage(): void {
    if (message.state) useMessages.getState().deleteMessage(threadId, message.id)
    else view.getState().openSheet({ kind: 'delete', message })
  }
  /** The text of other kinds is for versions of the app that can't show them. */
  const hasOwnText = !message.kind || (!!message.text && (message.kind === 'photo' || message.kind === 'post'))
  async function copyMessage(): Promise<void> {
    if (await copyText(message.text)) chatNotice('chat.act.copied')
  }

  const actions: [label: TextKey, sign: LucideIcon, run: (message: ChatMessage) => unknown, offered: boolean][] = [
    ['chat.act.reply', Reply, view.getState().startReply, mayWrite && !message.refused],
    ['chat.act.copy', Copy, copyMessage, hasOwnText],
    ['chat.act.edit', Pencil, view.getState().startEdit, mayWrite && !isSpeaking && !hasTake && editable(message)],
    ['chat.act.forward', Forward, () => view.getState().openSheet({ kind: 'forward', message }), isForwardable(message)],
    ['chat.state.retry', RotateCcw, () => useMessages.getState().retry(threadId, message.id), hasFailed],
    ['msg.menu.report', Flag, () => view.getState().openSheet({ kind: 'report', message }), isFromPerson],
    ['chat.act.delete', Trash2, deleteMessage, true],
  ]
  return (
    <>
      <PlainButton
        tabIndex={-1}
        aria-label={t('common.close')}
        className="fixed inset-0 z-50 size-full touch-none"
        onPointerDown={(event) => {
          event.preventDefault()
          closeMenu()
        }}
        // For screen readers, which only click.
        onClick={closeMenu}
      />
      <div ref={menu} role="menu" className="msg-menu">
        {!message.state && !thread?.blocked && (
          <div data-faces role="toolbar" aria-label={t('chat.act.react')} className="menu-faces">
            {MESSAGE_REACTIONS.map(({ id, label }, k) => (
              <PlainButton
                key={id}
                data-react={id}
                aria-label={t(label)}
                aria-pressed={id === chosen}
                onPointerDown={(event) => event.preventDefault()}
                onClick={(event) => chooseReaction(id, event.currentTarget)}
              >
                <ReactionLottie id={id} size={34} play delay={60 + k * 45} />
              </PlainButton>
            ))}
          </div>
        )}
        <div className="flex flex-wrap gap-x-1.5 rounded-[22px] p-1.25">
          {actions.map(
            ([label, Icon, run, offered]) =>
              offered && (
                <PlainButton
                  key={label}
                  role="menuitem"
                  className={cn(
                    'tiny grid h-15.5 min-w-min flex-1 content-center justify-items-center gap-1 rounded-[17px] active:bg-surface-3',
                    label === 'chat.act.delete' && 'text-danger',
                  )}
                  onPointerDown={(event) => event.preventDefault()}
                  feel={label === 'chat.act.delete' ? 'warning' : 'select'}
                  onClick={() => {
                    closeMenu()
                    run(message)
                  }}
                >
                  <Icon size={20} className={label === 'chat.act.reply' || label === 'chat.act.forward' ? 'mirror' : undefined} />
                  <span className="whitespace-nowrap">{t(label)}</span>
                </PlainButton>
              ),
          )}
        </div>
      </div>
    </>
  )
}
