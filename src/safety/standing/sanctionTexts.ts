const SCOPES = [
  'post',
  'comment',
  'message_new',
  'message',
  'media',
  'around',
  'explore',
  'game',
  'profile_edit',
  'name',
  'bio',
  'gift',
  'support',
  'ranked',
  'all',
] as const
const REASONS = ['harass', 'nudity', 'spam', 'scam', 'fake', 'underage', 'words', 'threat', 'child', 'other', 'politics'] as const

/** What a sanction takes away, as a label. One that came after this version is told as the whole app. */
export const sanctionScopeKey = (scope: string) => `sanction.scope.${SCOPES.find((one) => one === scope) ?? 'all'}` as const

export const sanctionReasonKey = (reason: string) => `sanction.reason.${REASONS.find((one) => one === reason) ?? 'other'}` as const
