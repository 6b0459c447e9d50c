/*
 * Catches render errors that no inner boundary has handled and replaces the whole app with a
 * panel. React first derives the error state, which renders the panel, and then calls
 * `componentDidCatch`, which logs the error, notes the failed boot and adds the support code in a
 * second render. Nothing here sets the error back to null, so the way out is the button that
 * reloads the page.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { reportBoundaryError } from '#/core/crash'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { noteFailedBoot } from '#/updates/bundleGuard'

/**
 * `error` decides whether the panel shows. `code` is null until the report has returned one, and
 * stays null if reporting throws.
 */
interface Fatal {
  error: Error | null
  code: string | null
}

/** Separate from the other texts, which may be what failed. */
const WORDS = {
  fa: {
    title: 'یک جای کار ایراد داشت',
    text: 'برنامه نتوانست این صفحه را باز کند. دوباره تلاش کنید؛ اگر باز هم تکرار شد، کد زیر را برای پشتیبانی بفرستید.',
    again: 'دوباره',
  },
  en: {
    title: 'Something went wrong',
    text: 'Kivora couldn’t open this page. Try again; if it happens again, send the code below to support.',
    again: 'Try again',
  },
}

/** The outermost error boundary. Shows a panel with an error code for support, and uses nothing that may have failed. */
export class FatalBoundary extends Component<{ children: ReactNode }, Fatal> {
  override state: Fatal = { error: null, code: null }

  /**
   * Any value can be thrown, so others are wrapped: `throw 'x'` becomes an `Error` with the
   * message `x`, which the panel can print.
   */
  static getDerivedStateFromError(error: unknown): Fatal {
    return { error: error instanceof Error ? error : new Error(String(error)), code: null }
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo): void {
    console.error('[kv] fatal', error, componentStack)
    // Comes before the report, so that the boot is noted even if reporting fails.
    noteFailedBoot()
    // An exception here would escape from the outermost boundary, and React would then remove the
    // panel as well.
    try {
      this.setState({ code: reportBoundaryError(error, componentStack) })
    } catch {
      // the panel shows without a code
    }
  }

  override render(): ReactNode {
    const { error, code } = this.state
    if (!error) return this.props.children
    // Read from the document rather than through the translation hooks. Any language other than
    // `en` gets the Persian text, laid out from right to left.
    const english = document.documentElement.lang === 'en'
    const { title, text, again } = WORDS[english ? 'en' : 'fa']
    // The fixed colours after the variables apply if the theme's style sheet is missing. Text can
    // be selected so that the user can copy the code and the message.
    const box = { background: 'var(--kv-surface, #12151f)', borderRadius: 10, padding: '10px 14px', userSelect: 'text' } as const
    return (
      <div
        dir={english ? 'ltr' : 'rtl'}
        role="alert"
        style={{
          position: 'fixed',
          inset: 0,
          display: 'flex',
          flexDirection: 'column',
          alignItems: 'center',
          justifyContent: 'center',
          gap: 14,
          padding: 24,
          textAlign: 'center',
          fontFamily: 'Shabnam, sans-serif',
          background: 'var(--kv-bg, #06080f)',
          color: 'var(--kv-ink, #f2f4fb)',
        }}
      >
        <b style={{ fontSize: 18 }}>{title}</b>
        <p style={{ fontSize: 14, opacity: 0.7, maxWidth: 320, margin: 0 }}>{text}</p>
        {code && (
          <code dir="ltr" style={{ ...box, fontSize: 15, fontWeight: 700, letterSpacing: '0.2em' }}>
            {code}
          </code>
        )}
        <PlainButton
          onClick={() => location.reload()}
          style={{ borderRadius: 999, padding: '12px 28px', fontWeight: 700, color: '#fff', background: 'var(--kv-love, #f43f63)' }}
        >
          {again}
        </PlainButton>
        <pre
          dir="ltr"
          style={{ ...box, fontSize: 11, opacity: 0.6, textAlign: 'left', whiteSpace: 'pre-wrap', maxHeight: 180, overflow: 'auto' }}
        >
          {error.message}
        </pre>
      </div>
    )
  }
}
