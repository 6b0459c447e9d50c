/** The colours of the quiz: theme variables, so that they follow the theme. */
export const QUIZ_PALETTE = {
  bg: 'var(--kv-bg)',
  card: 'var(--kv-surface)',
  inner: 'var(--kv-surface-2)',
  pill: 'var(--kv-surface-2)',
  ink: 'var(--kv-ink)',
  silver: 'var(--kv-ink-muted)',
  faint: 'var(--kv-ink-faint)',
  line: 'var(--kv-border)',
  me: 'var(--kv-brand)',
  them: 'var(--kv-love-2)',
  correct: 'var(--kv-live)',
  wrong: 'var(--kv-danger)',
  gold: 'var(--kv-gold)',
  /** In px. */
  radius: 24,
  answerRadius: 16,
} as const
