/*
 * Labels the settings for sound, vibration and motion.
 */
import { OFF, SOUND, VIBRATION } from '../phrases'
import type { Words } from '../words'

/**
 * Sound has three summaries: all on, some on, or off. With n = 2 and all = 5, the middle one reads
 * “2 of 5 kinds are on”. The motion footnote quotes the look.motion label, so rename both
 * together.
 */
export const look = {
  'look.feel': { fa: 'حس برنامه', en: 'Feel' },
  'look.sound': SOUND,
  'look.sound.all': { fa: 'همهٔ دسته‌ها روشن است', en: 'All kinds are on' },
  'look.sound.some': { fa: '{n} دسته از {all} دسته روشن است', en: '{n} of {all} kinds are on' },
  'look.sound.off': OFF,
  'look.haptics': VIBRATION,
  'look.haptics.hint': { fa: 'لرزش کوتاه با هر لمس', en: 'A small buzz as you touch' },
  'look.motion': { fa: 'حرکت کمتر', en: 'Less motion' },
  'look.motion.hint': { fa: 'سبک‌تر و کم‌مصرف‌تر', en: 'Lighter, and easier on the battery' },
  'look.motion.foot': {
    fa: 'اگر برنامه کند است یا باتری زود خالی می‌شود، «حرکت کمتر» را روشن کنید.',
    en: 'If the app feels slow or drains the battery, turn on Less motion.',
  },
} satisfies Words<'look'>
