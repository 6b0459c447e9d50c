import { Gamepad2, Image, type LucideIcon, Megaphone, Mic, Newspaper } from 'lucide-react'
import type { Locale } from '#/core/i18n/locale'
import { builtKey, pick, translate } from '#/core/i18n/translate'
import type { ChatMessage } from '#/messages/records'
import { systemLineKey } from '#/messages/thread/systemLines'

const ICONS: Partial<Record<string, LucideIcon>> = { voice: Mic, photo: Image, game: Gamepad2, post: Newspaper, notice: Megaphone }

export const previewIcon = ({ deleted, kind }: ChatMessage): LucideIcon | undefined => (deleted ? undefined : ICONS[kind ?? ''])

/** A message in one line. */
export function previewText(message: ChatMessage, locale: Locale): string {
  const { kind, system, notice, post, sticker } = message
  const words = message.text
  if (message.deleted) return translate(locale, 'chat.act.deleted')
  if (system) return translate(locale, systemLineKey(system))
  if (kind === 'voice') return translate(locale, 'chat.reply.voice')
  if (kind === 'photo') return words || translate(locale, 'chat.reply.photo')
  if (kind === 'game') return translate(locale, 'chat.reply.game')
  if (kind === 'post') return words || post?.caption || translate(locale, 'chat.post.label')
  if (kind === 'notice' && notice) {
    const { title } = notice
    return typeof title === 'string' ? (translate(locale, builtKey(title), notice.vars) ?? words) : pick(title, locale)
  }
  if (kind === 'sticker') return sticker?.char || words || '✨'
  return words
}
