export const LiveDot = () => <span aria-hidden="true" className="live-dot" />
