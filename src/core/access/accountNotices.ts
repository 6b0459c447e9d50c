import type { AccountNotice, Sanction } from './accountStore'

const isFromModerators = ({ kind }: AccountNotice) => kind === 'warning' || kind === 'sanction'

/** Unread notices, the oldest first. */
export const openWarnings = (notices: readonly AccountNotice[]): AccountNotice[] =>
  notices.filter((notice) => isFromModerators(notice) && !notice.ackedAt && !notice.clearedAt).sort((a, b) => a.createdAt - b.createdAt)

/** Newest first. */
export const noticeHistory = (notices: readonly AccountNotice[]): AccountNotice[] =>
  notices.filter(isFromModerators).sort((a, b) => b.createdAt - a.createdAt)

export const hasAccountNotes = (sanctions: readonly Sanction[], notices: readonly AccountNotice[]): boolean =>
  sanctions.length > 0 || notices.some(isFromModerators)
