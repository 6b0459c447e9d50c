import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { ChatThread } from '#/messages/records'
import { unblockUser } from '#/safety/blocks/blockUser'
import { Button } from '#/ui/kit/buttons/Button'

/** Replaces the text field if the user has blocked this person, on any phone. */
export function BlockedBar({ thread: { id, person } }: { thread: ChatThread }) {
  const t = useT()
  return (
    <div className="relative z-10 px-3 pt-1 pb-[calc(12px+var(--kv-safe-bottom))]">
      <div className="mx-auto flex min-h-14 max-w-160 items-center gap-3 rounded-[28px] bg-surface py-1.5 ps-5 pe-2 shadow-elev-2 inset-ring inset-ring-line">
        <span className="small min-w-0 flex-1 text-ink-muted">{t('chat.blocked')}</span>
        <Button
          size="sm"
          className="rounded-full"
          onClick={() => {
            haptic('select')
            unblockUser(person.id, id)
          }}
        >
          {t('msg.menu.unblock')}
        </Button>
      </div>
    </div>
  )
}
