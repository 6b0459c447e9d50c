/** The pictures of the missions. Keys are mission ids with dashes. `by-glyph/` contains pictures shared by missions with the same icon. */
export const MISSION_ART: Record<string, string | undefined> = {
  'ad-watch': '/toys/video.webp',
  'board-buy': '/toys/newboard.webp',
  'explore-browse': '/toys/compass.webp',
  'fendra-site': '/toys/website.webp',
  'ig-follow': '/gifts/polaroid.webp',
  'invite-3': '/toys/giftbox.webp',
  'ludo-finish': '/toys/ludo.webp',
  'notif-enable': '/toys/bell.webp',
  'partner-code': '/toys/ticket.webp',
  'post-create': '/toys/camera.webp',
  'profile-complete': '/toys/donecard.webp',
  'profile-open': '/toys/facecard.webp',
  'quiz-play': '/toys/quiz.webp',
  'radar-open': '/toys/radar.webp',
  'reply-thread': '/toys/bubble.webp',
  'swipe-10': '/toys/cards.webp',
  'tg-join': '/gifts/paperplane.webp',
  'wheel-spin': '/toys/wheel.webp',
  'yt-clip': '/toys/video.webp',
  'yt-subscribe': '/toys/video.webp',
  'by-glyph/Star': '/toys/star.webp',
  'by-glyph/Ticket': '/toys/ticket.webp',
}

/**
 * An entry for the mission itself wins over the shared one for its icon. `tg.join` becomes
 * `tg-join` and finds the paper plane, while `bazaar.review` has no entry, so its icon leads to
 * `by-glyph/Star`. Without an id, only the icon counts. The result is undefined if neither key
 * exists, as for `mail.inbox` with `MailCheck`, so callers must handle a missing picture.
 */
export const missionPicture = (id: string | undefined, icon: string): string | undefined =>
  (id && MISSION_ART[id.replaceAll('.', '-')]) || MISSION_ART[`by-glyph/${icon}`]
