import type { Words } from '../words'

export const words = {
  'words.blocked': {
    fa: 'این واژه‌ها اینجا پذیرفته نمی‌شوند. عوضشان کنید.',
    en: 'The marked words aren’t accepted here. Please change them.',
  },
  'words.blocked.name': {
    fa: 'این نام را همه می‌بینند، برای همین پذیرفته نمی‌شود. نام دیگری بنویسید.',
    en: 'Everyone sees this name, so we can’t accept it. Try another.',
  },
} satisfies Words<'words'>
