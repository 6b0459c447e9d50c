import { bench, describe } from 'vitest'
import { render } from 'vitest-browser-react'
import { buildSettings } from '#/core/build/buildSettings'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { demoPostById } from '../samplePosts'
import { ReelsPager } from './ReelsPager'

claimStandIn()

const ROUNDS = 10
const noop = () => {}
const actions = {
  onAuthor: noop,
  onComments: noop,
  onWrite: noop,
  onShare: noop,
  onMore: noop,
  onViewers: noop,
  onLikers: noop,
  onBoost: noop,
  onOpen: noop,
}

describe('reels', () => {
  const posts = Array.from({ length: ROUNDS + 4 }, (_, k) => ({
    ...demoPostById(2)!,
    id: -1 - k,
    video: `${buildSettings.apiRoot}/clips/${['stage', 'bridge', 'umbrella'][k % 3]}.mp4#${k}`,
  }))
  let at = 0

  // From the moment when the page is there until its video moves. Up to 200 ms feel instant. No user swipes as fast as this.
  bench(
    'play the next video',
    async () => {
      const strip = document.querySelector('.reels-strip')!
      strip.scrollTo({ top: ++at * strip.clientHeight, behavior: 'instant' })
      const wanted = posts[at]!.video
      await new Promise<void>((resolve) => {
        const checkVideo = () => {
          const video = document.querySelector<HTMLVideoElement>(`video[src="${wanted}"]`)
          if (video && video.currentTime > 0) resolve()
          else requestAnimationFrame(checkVideo)
        }
        checkVideo()
      })
    },
    {
      iterations: ROUNDS,
      time: 0,
      warmupIterations: 1,
      warmupTime: 0,
      setup: async (_, mode) => {
        if (mode !== 'warmup') return
        await render(
          <div style={{ position: 'fixed', inset: 0 }}>
            <ReelsPager {...actions} posts={posts} start={0} small={false} onClose={noop} onPage={noop} />
          </div>,
        )
      },
    },
  )
})
