export { useServerNow as useNowTicker } from '#/core/net/useNow'
