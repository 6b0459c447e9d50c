/** The reasons for reporting a ludo player. */
export const LUDO_REPORT_REASONS = ['ludo.report.cheat', 'ludo.report.abuse', 'ludo.report.name', 'ludo.report.afk'] as const
