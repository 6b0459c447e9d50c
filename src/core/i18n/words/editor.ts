/*
 * Texts for framing a photo, or for trimming and framing a video and choosing whether it keeps its
 * sound.
 */
import { DONE, PAUSE, PLAY_SOUND, START } from '../phrases'
import type { Words } from '../words'

/**
 * Keys ending in `.photo` are for photos, and the same keys without it speak of video, so they
 * can't be swapped. `editor.length` adds the unit, as in “15 seconds”, but `editor.of` doesn't, so
 * its {n} must arrive ready to read.
 */
export const editor = {
  'editor.title.photo': { fa: 'تنظیم قاب', en: 'Frame it' },
  'editor.title': { fa: 'برش ویدیو', en: 'Trim and frame' },
  'editor.done': DONE,
  'editor.length': { fa: '{n} ثانیه', en: '{n|second|seconds}' },
  'editor.of': { fa: 'از {n}', en: 'of {n}' },
  'editor.start': START,
  'editor.end': { fa: 'پایان', en: 'End' },
  'editor.play': PLAY_SOUND,
  'editor.pause': PAUSE,
  'editor.hint.photo': { fa: 'با دو انگشت بزرگ کنید و قاب را تنظیم کنید', en: 'Pinch to zoom, drag to frame' },
  'editor.hint': { fa: 'طول ویدیو و قاب آن را تنظیم کنید', en: 'Set the video’s length and frame' },
  'editor.sound': { fa: 'انتشار با صدا', en: 'Publish with sound' },
  'editor.silent': { fa: 'ویدیو بدون صدا منتشر می‌شود', en: 'The video will have no sound' },
  'editor.cantCut': { fa: 'این گوشی الان نمی‌تواند ویدیو را برش بدهد', en: 'This phone can’t cut videos right now' },
} satisfies Words<'editor'>
