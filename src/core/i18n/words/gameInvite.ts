/*
 * Holds the bilingual text for inviting someone to a game, from choosing the game to the
 * invitation the other person sees. The accept and later labels come from the shared phrases, so
 * editing those phrases changes their wording here too.
 */
import { ACCEPT, LATER } from '../phrases'
import type { Words } from '../words'

/**
 * A cooldown and a limit need different texts: the first passes with time, the second depends on
 * whom that person lets invite them. The cooldown states one invitation per person per hour in
 * plain words, so a new interval means editing both languages.
 */
export const gameInvite = {
  'gameInvite.title': { fa: 'دعوت به بازی', en: 'Invite to a game' },
  'gameInvite.sub': { fa: 'به کدام بازی دعوتش می‌کنید؟', en: 'Choose a game to invite them to' },
  'gameInvite.startsChat': {
    fa: 'شاید یکی از گفتگوهای تازهٔ امروزتان حساب شود.',
    en: 'This may count as one of today’s new chats.',
  },
  'gameInvite.minutes': { fa: '{a} تا {b} دقیقه', en: '{a}–{b} min' },
  'gameInvite.sent': { fa: 'دعوت فرستاده شد', en: 'Invitation sent' },
  'gameInvite.sent.body': { fa: 'دعوت شما به {game} برای {name} فرستاده شد.', en: 'Your invitation to {game} was sent to {name}.' },
  'gameInvite.sendLink': { fa: 'ارسال لینک دعوت', en: 'Send the invite link' },
  'gameInvite.cooldown': { fa: 'هر کس را ساعتی یک بار می‌توانید دعوت کنید.', en: 'You can invite the same person once an hour.' },
  'gameInvite.limited': { fa: 'همه نمی‌توانند این شخص را به بازی دعوت کنند', en: 'This person limits who can invite them' },
  'gameInvite.incoming': { fa: 'دعوت به بازی', en: 'Game invitation' },
  'gameInvite.incoming.body': { fa: '{name} شما را به {game} دعوت کرده است', en: '{name} invited you to {game}' },
  'gameInvite.accept': ACCEPT,
  'gameInvite.later': LATER,
} satisfies Words<'gameInvite'>
