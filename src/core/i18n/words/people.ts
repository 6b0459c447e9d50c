/*
 * Words the lists of viewers, likes, friends, followers and people followed, with a lead line, an
 * empty state and a Gold prompt where names are hidden. The leads carry their own singular and
 * plural forms, so callers pass a bare number and never join words themselves.
 */
import type { Words } from '../words'

/**
 * Two placeholder forms appear. {n|person likes|people like} stands for the number and the fitting
 * words: 1 gives "1 person likes you" and 3 gives "3 people like you". {n?…|…} gives only the
 * fitting word, because the Persian sentence has already shown {n} earlier. Persian keeps the noun
 * singular after a number, so there the choice falls on the verb alone.
 */
export const people = {
  'people.views.title': { fa: 'چه کسانی شما را دیدند', en: 'Who viewed you' },
  'people.viewsToday.lead': { fa: 'امروز {n} نفر پروفایلتان را {n?دید|دیدند}', en: '{n|person|people} viewed you today' },
  'people.viewsToday.empty': { fa: 'امروز هنوز بازدیدی برای نمایش نیست', en: 'No views to show yet today' },
  'people.views.lead': { fa: 'پروفایلتان تا امروز {n} بار دیده شده است', en: 'Your profile has {n|view|views} so far' },
  'people.views.empty': { fa: 'هنوز بازدیدی برای نمایش نیست', en: 'No views to show yet' },
  'people.likes.title': { fa: 'چه کسانی شما را لایک کردند', en: 'Who likes you' },
  'people.likes.lead': { fa: '{n} نفر شما را لایک {n?کرده است|کرده‌اند}', en: '{n|person likes|people like} you' },
  'people.likes.empty': { fa: 'هنوز لایکی برای نمایش نیست', en: 'No likes to show yet' },
  'people.likes.empty.sub': { fa: 'با یک عکس خوب زودتر می‌رسد.', en: 'A good photo helps.' },
  'people.friends.title': { fa: 'دوستان شما', en: 'Your friends' },
  'people.friends.lead': { fa: '{n} نفر که همدیگر را دنبال می‌کنید', en: 'You and {n|person|people} follow each other' },
  'people.friends.empty': { fa: 'هنوز دوستی ندارید', en: 'No friends yet' },
  'people.friends.empty.sub': {
    fa: 'وقتی دو نفر همدیگر را دنبال کنند، اینجا دیده می‌شوند.',
    en: 'When two people follow each other, they show up here.',
  },
  'people.followers.lead': { fa: '{n} نفر شما را دنبال {n?می‌کند|می‌کنند}', en: '{n|person follows|people follow} you' },
  'people.followers.empty': { fa: 'هنوز دنبال‌کننده‌ای برای نمایش نیست', en: 'No followers to show yet' },
  'people.following.lead': { fa: '{n} نفر را دنبال می‌کنید', en: 'You follow {n|person|people}' },
  'people.following.empty': { fa: 'هنوز کسی را دنبال نمی‌کنید', en: 'You don’t follow anyone yet' },
  'people.venn.lens': { fa: 'همدیگر را دنبال می‌کنید', en: 'You follow each other' },
  'people.hidden': { fa: 'با طلایی ببینید چه کسانی‌اند', en: 'See who they are with Gold' },
  'people.hidden.others': { fa: 'با طلایی ببینید بقیه چه کسانی‌اند', en: 'See who the others are with Gold' },
  'people.hidden.sub': { fa: 'با نام و عکس هر کدام', en: 'With each one’s name and photo' },
  'people.failed': { fa: 'فهرست دریافت نشد.', en: 'The list didn’t load.' },
} satisfies Words<'people'>
