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

/** The label of what a sanction blocks, which may be newer than this version. */
export const sanctionScopeKey = (scope: string) => `sanction.scope.${SCOPES.find((known) => known === scope) ?? 'other'}` as const

export const sanctionReasonKey = (reason: string) => `sanction.reason.${REASONS.find((known) => known === reason) ?? 'other'}` as const
