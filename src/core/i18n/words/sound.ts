/*
 * Holds the Persian and English wording for the app's sound settings: a main switch, a volume
 * control and separate channels for buttons, social events and games. The object is plain data
 * keyed by dotted names, so nothing runs here beyond building it. Labels that also live in the
 * shared phrase list are imported instead of retyped, which keeps their wording the same wherever
 * that list is used.
 */
import { GAMES, OFF, SOUND } from '../phrases'
import type { Words } from '../words'

/**
 * The hint for social sounds quotes the label “Games” as plain text in both languages, while the
 * label of that channel comes from GAMES; reword the two together, or the hint points to a switch
 * the user can't find. The hint also states a dependency: phrases at game tables sound only if the
 * games channel is on as well. The channel foot promises a sample when a channel is turned on, so
 * the text has to change if that behaviour does. The satisfies check tests the entries against
 * Words at compile time yet keeps the exact keys in the type.
 */
export const sound = {
  'sound.title': SOUND,
  'sound.master': { fa: 'صدای برنامه', en: 'App sounds' },
  'sound.master.on': { fa: 'روشن', en: 'On' },
  'sound.master.off': OFF,
  'sound.level': { fa: 'بلندی صدا', en: 'Volume' },
  'sound.channels': { fa: 'چه صداهایی', en: 'Which sounds' },
  'sound.ui': { fa: 'دکمه‌ها', en: 'Buttons' },
  'sound.ui.hint': { fa: 'لمس، کارت‌ها و خرید', en: 'Taps, cards and purchases' },
  'sound.social': { fa: 'پیام‌ها و آدم‌ها', en: 'Messages and people' },
  'sound.social.hint': {
    fa: 'آشنایی تازه، و اگر «بازی‌ها» روشن باشد، جمله‌های سر میز',
    en: 'New matches, and phrases at game tables if “Games” is on',
  },
  'sound.game': GAMES,
  'sound.game.hint': { fa: 'تاس، مهره و برد و باخت', en: 'Dice, pieces, winning and losing' },
  'sound.channels.foot': { fa: 'با روشن کردن هر کدام، نمونه‌اش را می‌شنوید.', en: 'Turn one on to hear a sample.' },
  'sound.foot': {
    fa: 'صدای اعلان‌ها را خود گوشی پخش می‌کند و در تنظیمات گوشی عوض می‌شود.',
    en: 'Notification sounds are played by the phone, and change in its settings.',
  },
} satisfies Words<'sound'>
