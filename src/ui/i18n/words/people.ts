import type { Words } from '../words'

export const people = {
  'people.views.title': { fa: 'چه کسانی شما را دیدند', en: 'Who viewed you' },
  'people.viewsToday.lead': { fa: 'امروز {n} نفر پروفایلتان را دیدند', en: 'People who viewed you today: {n}' },
  'people.viewsToday.empty': { fa: 'امروز هنوز کسی سر نزده است.', en: 'Nobody has dropped by yet today.' },
  'people.views.lead': { fa: 'پروفایلتان تا امروز {n} بار دیده شده است', en: 'Your profile’s views so far: {n}' },
  'people.views.empty': { fa: 'هنوز کسی پروفایلتان را ندیده است.', en: 'Nobody has viewed your profile yet.' },
  'people.likes.title': { fa: 'چه کسانی شما را لایک کردند', en: 'Who likes you' },
  'people.likes.lead': { fa: '{n} نفر شما را لایک کرده‌اند', en: 'People who like you: {n}' },
  'people.likes.empty': { fa: 'هنوز لایکی نرسیده است. با یک عکس خوب زودتر می‌رسد.', en: 'No likes yet. A good photo helps.' },
  'people.friends.title': { fa: 'دوستان شما', en: 'Your friends' },
  'people.friends.lead': { fa: '{n} نفر که همدیگر را دنبال می‌کنید', en: 'People who follow you back: {n}' },
  'people.friends.empty': {
    fa: 'هر وقت دو نفر همدیگر را دنبال کنند، اینجا دیده می‌شوند.',
    en: 'When two people follow each other, they show up here.',
  },
  'people.followers.lead': { fa: '{n} نفر شما را دنبال می‌کنند', en: 'People who follow you: {n}' },
  'people.followers.empty': { fa: 'هنوز کسی شما را دنبال نمی‌کند.', en: 'Nobody follows you yet.' },
  'people.following.lead': { fa: '{n} نفر را دنبال می‌کنید', en: 'People you follow: {n}' },
  'people.following.empty': { fa: 'هنوز کسی را دنبال نمی‌کنید.', en: 'You don’t follow anybody yet.' },
  'people.venn.lens': { fa: 'همدیگر را دنبال می‌کنید', en: 'You follow each other' },
  'people.failed': { fa: 'فهرست نرسید. اتصالتان را بررسی کنید.', en: 'The list didn’t arrive. Check your connection.' },
} satisfies Words<'people'>
