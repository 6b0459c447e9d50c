import { build } from 'vite'

/** The flows run against what a phone gets: the built app. */
export default async function setup(): Promise<void> {
  if (!process.env.KIVORA_BUILT) await build({ logLevel: 'error' })
}
