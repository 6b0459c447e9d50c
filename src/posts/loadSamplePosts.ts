import { amongSamples } from '#/core/net/withoutAccount'
import { keepPosts } from './postRecords'

/** The posts that there are to look at as long as nobody has come in, in a chunk of their own. */
export async function loadSamplePosts() {
  const samples = await import('./samplePosts')
  if (amongSamples()) keepPosts(samples.DEMO_POSTS)
  return samples
}
