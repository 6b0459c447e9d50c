import { bench, describe } from 'vitest'
import { render } from 'vitest-browser-react'
import { buildSettings } from '#/lib/buildSettings'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { PostVideo } from './PostVideo'

claimStandIn()

describe('a reel', () => {
  let round = 0
  // From the moment its page is the one on screen until its first picture moves: 200 ms feel like at once.
  bench(
    'a video begins to play',
    async () => {
      const video = { current: null as HTMLVideoElement | null }
      const src = `${buildSettings.apiRoot}/clips/bridge.mp4?${round++}`
      const { unmount } = await render(
        <div style={{ position: 'fixed', inset: 0 }}>
          <PostVideo src={src} live playing muted video={video} />
        </div>,
      )
      await new Promise((resolve) => video.current!.requestVideoFrameCallback(resolve))
      await unmount()
    },
    { iterations: 10, time: 0, warmupIterations: 1, warmupTime: 0 },
  )
})
