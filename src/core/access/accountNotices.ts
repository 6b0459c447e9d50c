import type { AccountNotice, Sanction } from './accountStore'

const fromModerators = ({ kind }: AccountNotice) => kind === 'warning' || kind === 'sanction'

/** Unread notices, the oldest first. */
export const openWarnings = (notices: readonly AccountNotice[]): AccountNotice[] =>
  notices.filter((notice) => fromModerators(notice) && !notice.ackedAt && !notice.clearedAt).sort((a, b) => a.createdAt - b.createdAt)

/** Newest first. */
export const noticeHistory = (notices: readonly AccountNotice[]): AccountNotice[] =>
  notices.filter(fromModerators).sort((a, b) => b.createdAt - a.createdAt)

export const hasAccountNotes = (sanctions: readonly Sanction[], notices: readonly AccountNotice[]): boolean =>
  sanctions.length > 0 || notices.some(fromModerators)
