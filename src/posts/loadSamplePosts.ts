import { hasOnlySamples } from '#/core/net/withoutAccount'
import { keepPosts } from './postRecords'

/** The posts that are shown while nobody is signed in, in a chunk of their own. */
export async function loadSamplePosts() {
  const samples = await import('./samplePosts')
  if (hasOnlySamples()) keepPosts(samples.DEMO_POSTS)
  return samples
}
