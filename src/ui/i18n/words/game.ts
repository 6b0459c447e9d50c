/*
 * Names and describes the games in both languages. Each game has three keys with one stem: the
 * bare key is the full name, `.short` a brief one, and `.what` tells the players and the rules in
 * a sentence or two. The nearby keys are headings for lists of players, from those close by,
 * through the same city, to anyone recently active.
 */
import type { Words } from '../words'

/**
 * The stem ties the three keys together: `game.monch2` is "Ludo Duel" and `game.monch2.short` is
 * "Duel". Numbers in the `.what` texts, such as six questions or thirteen rounds, are fixed
 * wording and not placeholders, so a change to a game's rules needs both languages edited here.
 * `game.one` names no particular game; its English has an article and a small letter, to stand
 * inside a sentence.
 */
export const game = {
  'game.quiz': { fa: 'کوییز', en: 'Quiz' },
  'game.quiz.short': { fa: 'کوییز', en: 'Quiz' },
  'game.quiz.what': {
    fa: 'دو نفره، شش سؤال. برنده کسی است که پاسخ‌های درست بیشتر و سریع‌تری بدهد.',
    en: 'Two players, six questions. The most correct and fastest answers win.',
  },
  'game.monch': { fa: 'منچ', en: 'Ludo' },
  'game.monch.short': { fa: 'منچ', en: 'Ludo' },
  'game.monch.what': {
    fa: 'چهار نفره، هر کس برای خودش. برنده کسی است که زودتر همهٔ مهره‌هایش را به خانه برساند.',
    en: 'Four players, each on their own. The first to bring every pawn home wins.',
  },
  'game.monch2': { fa: 'منچ دو نفره', en: 'Ludo Duel' },
  'game.monch2.short': { fa: 'منچ ۲', en: 'Duel' },
  'game.monch2.what': { fa: 'دو نفره، در نصف زمان بازی چهارنفره.', en: 'Two players, in half the time of the four-player game.' },
  'game.football': { fa: 'فوتبال کیورا', en: 'Kivora Football' },
  'game.football.short': { fa: 'فوتبال', en: 'Football' },
  'game.football.what': {
    fa: 'دو نفره، هر طرف پنج مهره، دو دقیقه. مهره را بکشید و رها کنید؛ توپ باید از خط دروازه بگذرد.',
    en: 'Two players, five discs a side, two minutes. Drag a disc and let go: the ball has to cross the goal line.',
  },
  'game.chess': { fa: 'شطرنج', en: 'Chess' },
  'game.chess.short': { fa: 'شطرنج', en: 'Chess' },
  'game.chess.what': {
    fa: 'یک نفر در برابر یک نفر، با چهار زمان‌بندی و ده سطح از حریف رایانه‌ای.',
    en: 'One against one, with four time controls and ten computer levels.',
  },
  'game.yahtzee': { fa: 'یاتزی', en: 'Yahtzee' },
  'game.yahtzee.short': { fa: 'یاتزی', en: 'Yahtzee' },
  'game.yahtzee.what': {
    fa: 'دو نفر هم‌زمان با تاس‌های یکسان. سیزده دور، هر دور تا سه پرتاب، و امتیازش در یکی از خانه‌ها می‌نشیند.',
    en: 'Two players at once with the same dice. Thirteen rounds of up to three throws, and each score goes into one of the boxes.',
  },
  'game.one': { fa: 'بازی', en: 'a game' },
  'game.nearby': { fa: 'بازیکن‌های نزدیک شما', en: 'Players near you' },
  'game.nearby.city': { fa: 'بازیکن‌های شهر شما', en: 'Players in your city' },
  'game.nearby.any': { fa: 'بازیکن‌های فعال این روزها', en: 'Recently active players' },
} satisfies Words<'game'>
