export { useServerNow as useNowTicker } from '#/core/clock/useNow'
