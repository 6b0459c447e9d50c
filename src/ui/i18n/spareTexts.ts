/** Texts that no screen uses yet, by area. They are kept, because their wording is final. The server names those of `notice` in its cards. */
export const SPARE_TEXTS: Readonly<Record<string, string>> = {
  account:
    'appeal.sent reply.sent phone.change phone.change.body recovery.none telegram telegram.none telegram.why telegram.cta telegram.remove telegram.only',
  around: 'dealing.offline dealing.retry',
  auth: 'why.like why.gift why.message why.game why.me why.link why.manual country.title country.search country.none phone.label phone.placeholder phone.invalid switch.email switch.phone google telegram telegram.wait telegram.cancel telegram.expired telegram.failed bazaar bazaar.unavailable bazaar.failed held.head held.sub',
  boostLive: 'now ago',
  chat: 'new.count page.retry',
  chess:
    'loginFirst offline code.placeholder code.go code.bad code.taken room.title room.wait room.code room.share room.copied room.close room.shareText room.failed searching searching.cancel',
  compose: 'tag.search',
  explore: 'comment.failed share.copy share.copied share.telegram share.whatsapp share.sms share.more share.pasted',
  football:
    'lobby.open.none lobby.offline lobby.again lobby.set.mode lobby.mode lobby.searching lobby.searching.for lobby.searching.min lobby.cancel lobby.cup.refused lobby.code.title lobby.code.hint lobby.code.go lobby.code.bad lobby.code.full lobby.code.gone room.title room.share room.copy room.copied room.you room.waiting room.wait room.leave room.open.for room.pill room.accepted room.accepted.sub room.accepted.go room.inviteText ticket.title ticket.sub ticket.host ticket.open ticket.gift ticket.copy ticket.note settings.sound settings.haptics end.another end.rematch',
  game: 'nearby.more',
  games: 'publish.failed rate.failed',
  likers: 'failed retry',
  ludo: 'title lobby.inviteText',
  me: 'wallet.buy.gem wallet.buy.coin complete.done',
  missions: 'inbox.failed',
  nard: 'again',
  notice:
    'gold.bought gold.bought.line gold.ending gold.ending.line gift.gold gift.gold.line verify.done verify.done.line release.title release.line act.seeGold act.seeProfile act.open act.whatsNew',
  perms: 'location location.why',
  quiz: 'again.accepted again.fresh again.inbox again.later again.unanswered again.waiting again.with error.offline unit.xp',
  reward: 'copied',
  search: 'h.location',
  security: 'password.offline recovery.copied',
  settings: 'row.location',
  setup: 'interests.clear',
  style: 'takeOff',
  time: 'tomorrow',
  update: 'soon',
  username: 'saving',
  words: 'blocked.request blocked.contact',
  yz: 'search.title search.cancel search.none search.retry friend.waiting end.again',
}
