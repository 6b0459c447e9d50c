/** The sign of a network through which people share. */
export const RubikaIcon = () => (
  <svg viewBox="0 0 24 24" width={19} height={19} aria-hidden="true">
    <path d="M12 2.8 20 7.4 20 16.6 12 21.2 4 16.6 4 7.4Z" fill="none" stroke="currentColor" strokeWidth={2} strokeLinejoin="round" />
    <path d="M12 8.2 15.3 10.1 15.3 13.9 12 15.8 8.7 13.9 8.7 10.1Z" fill="currentColor" />
  </svg>
)
