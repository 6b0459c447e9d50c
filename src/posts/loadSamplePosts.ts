import { subscribeLocale } from '#/core/i18n/locale'
import { isSampleId } from '#/core/net/request/sampleIds'
import { hasSession } from '#/core/session/tokens'
import { cachePosts, usePostRecords } from './postRecords'

/** The posts that are shown while nobody is signed in, in a chunk of their own. */
export async function loadSamplePosts() {
  const samples = await import('./samplePosts')
  if (!hasSession()) cachePosts(samples.samplePosts(), performance.now())
  return samples
}

// Known ones are translated.
subscribeLocale(() => {
  if (!hasSession() && Object.keys(usePostRecords.getState().byId).some(isSampleId)) void loadSamplePosts()
})
