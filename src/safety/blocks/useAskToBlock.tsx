import { Ban } from 'lucide-react'
import type { ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import { threadWith, useMessages } from '#/messages/store/messagesStore'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { type Blockable, blockUser } from './blockUser'

/** Asks before a person is blocked, and resolves to whether they were. Render `question` anywhere on the screen. */
export function useAskToBlock(): [askToBlock: (person: Blockable) => Promise<boolean>, question: ReactNode] {
  const t = useT()
  const [ask, question] = useConfirm()
  const askToBlock = (person: Blockable) =>
    ask({
      title: t('msg.block.title'),
      text: t(threadWith(useMessages.getState().threads, person.id) ? 'msg.block.body' : 'msg.block.player', { name: person.name }),
      confirm: t('msg.block.cta'),
      danger: true,
      icon: <Ban size={28} />,
      run: () => blockUser(person),
    })
  return [askToBlock, question]
}
