/*
 * Takes posts through the whole way of publishing in a browser: pictures and clips are drawn,
 * converted by toFrame, queued by publishPost and sent to a scripted server, whose copy is then
 * compared with what the user saw. `script` makes that server fail, lose or hold requests, and the
 * phases in useUploadJobsStore tell how far each post has come. The stores outlive a test, so
 * beforeEach empties the jobs and local posts before it signs in. A restart is imitated by
 * emptying the same stores while the phone's database keeps its contents.
 */
import { ALL_FORMATS, BlobSource, Input } from 'mediabunny'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type Counts, useCountsStore } from '#/account/countsStore'
import { applyServerCounts } from '#/account/ownCounts'
import { useAccountStore } from '#/core/access/accountStore'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { drawnClip, drawnPhoto, filmedClip } from '#/core/media/drawn.testing'
import { createFileUrl } from '#/core/media/videoFiles'
import { useReachability } from '#/core/net/connection/reachability'
import { apiRequest } from '#/core/net/request/apiClient'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { queuedKinds } from '#/core/net/writing/writeQueue'
import { provideSessionSync } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import { requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { allCities } from '#/core/text/cities'
import { fieldsOf } from '#/lib/readFields'
import { DAY, HOUR, SECOND } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { useBlocksStore } from '#/people/blocksStore'
import { EMPTY_PERSON } from '#/people/person'
import { verifyChannelCode } from '#/profile/settings/account/channelApi'
import { useWalletStore } from '#/rewards/walletStore'
import { findPostsIn, removePlaces } from '../hiddenCity'
import { loadMyPosts } from '../loadMyPosts'
import { renewPost } from '../loadPost'
import { useLocalPosts } from '../localPosts'
import { myPosts } from '../localPosts.testing'
import { PostPicture } from '../PostPicture'
import type { Post } from '../post'
import { cachedPost } from '../postRecords'
import '#/ui/theme.css'
import { grabVideoFrame, readVideoMeta } from '#/core/media/videoFrames'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { unsentPostDrafts, useDraftsStore } from './draftsStore'
import { editPost } from './editPost'
import { Framed } from './Framed'
import { frameShape, MAX_VIDEO_SECONDS, type MediaItem, VideoTooLongError, videoUrlToMediaItem } from './mediaItem'
import { type PostInput, toFrame } from './postInput'
import { useUploadJobsStore } from './uploadJobsStore'
import { deletePost, publishPost, resumeUploads, retryUpload, unsentUploads } from './uploadQueue'
import { saveUpload } from './uploadStorage'

/**
 * signIn resolves to the user's id, and a further call switches to another user. The tests about
 * tags, merging and changing users depend on that.
 */
const { signIn, script } = claimStandIn()
beforeEach(async () => {
  useUploadJobsStore.setState({ jobs: [] })
  useLocalPosts.setState({ ids: [] })
  // Comes before signIn, so that a trouble left by the previous test is over when the new session
  // begins.
  await script('endTroubles')
  await signIn()
})

/**
 * deletePost wants the local id of the post, while the tests hold the id of the job, so the job is
 * looked up first. It must still be in the store, or this throws. The promise is returned because
 * some tests look at the phases before the deletion has ended.
 */
const cancelUpload = (id: string) => deletePost(useUploadJobsStore.getState().jobs.find((job) => job.id === id)!.localId)
/**
 * A function rather than a value, because expect.poll calls it again until the phases match. An
 * empty array means that no job is left.
 */
const phases = () => useUploadJobsStore.getState().jobs.map(({ phase }) => phase)
/**
 * Has no `file`, so toFrame crops the cover itself.
 */
const PHOTO: MediaItem = { id: 'a', kind: 'photo', cover: drawnPhoto(80, 100) }

/**
 * toFrame learns whether the item is alone in its post, because the shape of the frame may depend
 * on it. The frames keep the order of the items, whichever is converted first.
 */
async function inputOf(items: MediaItem[], caption = ''): Promise<PostInput> {
  const frames = await Promise.all(items.map((item) => toFrame(item, items.length === 1, undefined)))
  return { author: EMPTY_PERSON, frames, caption, tags: [] }
}

/**
 * Expects that this is the only job: the poll waits for exactly one 'done'. A test that calls it
 * repeatedly must empty the jobs in between. The result is the first of the user's own posts,
 * which has to be the newest.
 */
async function publishAndWait(input: PostInput): Promise<Post> {
  publishPost(input)
  await expect.poll(phases).toEqual(['done'])
  return myPosts()[0]!
}

/** The pixels of a picture, scaled to this size. */
async function pixels(src: string, width: number, height: number): Promise<Uint8ClampedArray> {
  // Without crossOrigin, a picture from another origin would taint the canvas, and getImageData
  // would throw.
  const image = Object.assign(new Image(), { src, crossOrigin: 'anonymous' })
  await image.decode()
  const pen = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
  // Stretches the picture to the given size whatever its ratio, so that pictures of different
  // sizes can be compared value by value.
  pen.drawImage(image, 0, 0, width, height)
  return pen.getImageData(0, 0, width, height).data
}

/**
 * The mean distance of two pictures per channel, from 0 for equal ones up to 255. Solid red
 * against solid blue gives (255 + 0 + 255 + 0) / 4 = 127.5, as the alpha channel counts too. Both
 * must have been read at the same size: if `other` is shorter, the result is NaN and every
 * comparison with it fails.
 */
function difference(one: Uint8ClampedArray, other: Uint8ClampedArray): number {
  return one.reduce((sum, value, k) => sum + Math.abs(value - other[k]!), 0) / one.length
}

// The reference is a screenshot of Framed, so the crop made by the page's layout is held against
// the one that visibleRegion computes for the upload. If either changes alone, this fails.
test.each([
  ['enlarged', { zoom: 2, x: 0.4, y: -0.3 }],
  ['dragged to its edge', { zoom: 1, x: 0, y: 0, left: 0 }],
])('the server receives only the part of a photo that its frame showed: %s', async (_, crop) => {
  const item: MediaItem = { id: 'a', kind: 'photo', cover: drawnPhoto(900, 600), crop }
  await render(
    <div data-testid="frame" style={{ position: 'relative', width: 200, height: 250 }}>
      <Framed shape={frameShape(item, true)} crop={item.crop}>
        <img src={item.cover} alt="" />
      </Framed>
    </div>,
  )
  // With `save: false` nothing is written to disk, and the screenshot comes back as base64, as the
  // data URL below needs it.
  const shown = await page.getByTestId('frame').screenshot({ save: false })
  const { src } = await publishAndWait(await inputOf([item]))
  const seen = await pixels(`data:image/png;base64,${shown}`, 200, 250)
  // A mean of less than 3 out of 255 leaves room for the scaling on both sides. The check after it
  // makes sure that the photo has enough detail for this limit to mean something.
  expect(difference(seen, await pixels(src, 200, 250))).toBeLessThan(3)
  // The uncropped picture is clearly different.
  expect(difference(seen, await pixels(item.cover, 200, 250))).toBeGreaterThan(5)
})

test('published photos never give way to invented pictures, even if the server’s copies can’t be loaded', async () => {
  const input = await inputOf([PHOTO, { id: 'b', kind: 'photo', cover: drawnPhoto(100, 80) }])
  const own = input.frames.map(({ cover }) => cover)
  const { id, mediaIds } = await publishAndWait(input)
  // Reads the list from the server again, which is the moment when the server's pictures could
  // replace the local ones.
  await loadMyPosts(true)
  expect(myPosts()[0]!.media!.map(({ art }) => art)).toEqual(own)
  // Reversing the media ids must carry the local pictures along: the covers [a, b] become [b, a],
  // and b also becomes the main picture of the post.
  await editPost(myPosts()[0]!, { keep: mediaIds!.toReversed() })
  expect(cachedPost(id)).toMatchObject({ art: own[1], media: [{ art: own[1] }, { art: own[0] }] })
})

test('a published photo stays visible while the server’s copy is loading', async () => {
  const post = await publishAndWait(await inputOf([PHOTO]))
  // Has to be in place before rendering, or the server's copy might be complete before the test
  // looks at it.
  await script('hold', { on: 'GET /files/:id' })
  const { container } = await render(<PostPicture post={post} marks="own" />)
  // Relies on the order in PostPicture: the phone's own picture comes first, the server's copy
  // second.
  const [own, copy] = [...container.querySelectorAll('img')]
  expect([own!.src === post.art, copy!.complete]).toEqual([true, false])
  await script('letGo')
})

test('the parts cut from a clip never leave the phone', async () => {
  // The part to keep is blue: the right half, from second 1 to second 3.
  const url = await drawnClip(5, (pen, t) => {
    const { width, height } = pen.canvas
    // `t` is the share of the clip that has passed, so t * 5 is the second. Everything before
    // second 1 is red, while the blue goes on for half a second beyond the end of the cut at 3, so
    // that the colors don't depend on which frame is exactly the last.
    pen.fillStyle = t * 5 < 1 || t * 5 >= 3.5 ? '#ff0000' : '#0000ff'
    pen.fillRect(0, 0, width, height)
    pen.fillStyle = '#ff0000'
    // The red ends at 45 percent of the width and the crop begins at 50, so colors that blur at
    // the border don't reach the part that is kept.
    pen.fillRect(0, 0, width * 0.45, height)
  })
  const clip = await videoUrlToMediaItem(url)
  const cut = { trim: { start: 1, end: 3 }, crop: { zoom: 2, x: -0.5, y: 0 } }
  const { video } = await publishAndWait(await inputOf([{ ...clip, ...cut }]))
  const { duration, width, height } = await readVideoMeta(video!)
  // From second 1 to 3 leaves two seconds, and zoom 2 leaves half of each side. The size and
  // duration are read from the published file, so they show that the rest was really cut off and
  // not just hidden.
  expect([Math.round(duration), width, height]).toEqual([2, 160, 120])
  // Looks at the very start, the middle and just before the end, since a cut at the wrong time
  // would show red at one of its ends.
  for (const second of [0, 0.5, 1.2, 1.9]) {
    const [red, , blue] = await pixels(await grabVideoFrame(video!, second), 1, 1)
    expect([red! < 30, blue! > 200], `at ${second} s`).toEqual([true, true])
  }
})

/**
 * A clip of two seconds, filmed with a rotated phone: the blue left side of each frame is shown at the top. Only the last second has sound.
 */
async function turnedClip(): Promise<string> {
  const clip = await filmedClip({
    seconds: 2,
    rotation: 90,
    // Draws the frame as it is stored, 320 by 240 and lying on its side. Only the rotation of 90
    // degrees turns its left half into the top half.
    draw: (pen) => {
      pen.fillStyle = '#0000ff'
      pen.fillRect(0, 0, 160, 240)
      pen.fillStyle = '#ff0000'
      pen.fillRect(160, 0, 160, 240)
    },
    // `at` counts samples, 48,000 to a second. Second 0 is silent, and then a tone of about 382 Hz
    // (48,000 / 20 / 2π) follows at half of the full loudness.
    sound: (at) => (at < 48_000 ? 0 : Math.sin(at / 20) / 2),
  })
  return URL.createObjectURL(clip)
}

test('a clip filmed with a rotated phone is cropped as it was shown, and so is its still', async () => {
  const clip = await videoUrlToMediaItem(await turnedClip())
  // The ratio is that of the upright picture, 240 wide and 320 high, not that of the stored
  // frames.
  expect(clip.ratio).toBe(240 / 320)
  const { video, src } = await publishAndWait(await inputOf([{ ...clip, crop: { zoom: 2.5, x: 0, y: 0.6 } }]))
  const { width, height } = await readVideoMeta(video!)
  // Zoom 2.5 leaves 240 / 2.5 = 96 by 320 / 2.5 = 128. This cut fits into the blue top half, which
  // is 160 high, so any red means that it was taken from the wrong place.
  expect([width, height]).toEqual([96, 128])
  // The still and the clip are cut by different code, resizePhoto and the video encoder, so both
  // are checked against the same color.
  for (const picture of [src, await grabVideoFrame(video!, 1)]) {
    const [red, , blue] = await pixels(picture, 1, 1)
    expect([red! < 30, blue! > 200]).toEqual([true, true])
  }
})

test('a small still of a clip shows the same as a large one', async () => {
  const clip = await turnedClip()
  const [large, small] = [await grabVideoFrame(clip, 1), await grabVideoFrame(clip, 1, { most: 60 })]
  // The length of the returned string serves as the measure of the picture's size.
  expect(small.length).toBeLessThan(large.length)
  // 30 by 40 has the ratio of the upright clip, 240 by 320, so neither picture is distorted.
  expect(difference(await pixels(large, 30, 40), await pixels(small, 30, 40))).toBeLessThan(6)
})

test('a clip’s sound is cut together with its pictures', async () => {
  const clip = await videoUrlToMediaItem(await turnedClip())
  const { video } = await publishAndWait(await inputOf([{ ...clip, trim: { start: 0.5, end: 1.5 } }]))
  // decodeAudioData converts the sound to the rate of its context. With 48,000 here, a second
  // times 48,000 is the index of its sample, whatever rate the file has.
  const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(await (await fetch(video!)).arrayBuffer())
  const loudest = (from: number, to: number) => Math.max(...sound.getChannelData(0).slice(from * 48_000, to * 48_000))
  // The tone begins at second 1 of the clip, and the cut begins at 0.5, so it must be heard from
  // 0.5 on. A tenth of a second on either side of that is left out. Sound that wasn't moved with
  // the pictures would be silent between 0.6 and 0.9.
  expect([sound.duration.toFixed(1), loudest(0, 0.4) < 0.05, loudest(0.6, 0.9) > 0.3]).toEqual(['1.0', true, true])
})

// The first row matters because a clip without crop or trim could otherwise go out as the original
// file, with its sound in it.
test.each([
  ['whole', {}],
  ['cropped', { crop: { zoom: 2, x: 0, y: 0 } }],
])('a %s clip leaves the phone without its sound if the user has turned it off', async (_, edited) => {
  const clip = await videoUrlToMediaItem(await turnedClip())
  const { video } = await publishAndWait(await inputOf([{ ...clip, ...edited, silent: true }]))
  // Lists the tracks in the file itself: the sound has to be absent, not merely silent or muted in
  // the player.
  const sent = new Input({ formats: ALL_FORMATS, source: new BlobSource(await (await fetch(video!)).blob()) })
  expect((await sent.getTracks()).map(({ type }) => type)).toEqual(['video'])
})

test('a recording of the camera is cut at the limit', async () => {
  // A quarter of a second too much is accepted and cut off later, whereas a whole second too much
  // is rejected as soon as the clip is read.
  const clip = await videoUrlToMediaItem(await drawnClip(MAX_VIDEO_SECONDS + 0.25))
  const { video } = await publishAndWait(await inputOf([clip]))
  const { duration } = await readVideoMeta(video!)
  // The published clip may be up to 0.3 seconds shorter than the limit, but not longer.
  expect([duration > MAX_VIDEO_SECONDS - 0.3, duration <= MAX_VIDEO_SECONDS], `${duration} s`).toEqual([true, true])
  await expect(videoUrlToMediaItem(await drawnClip(MAX_VIDEO_SECONDS + 1))).rejects.toThrow(VideoTooLongError)
})

test('a clip that this phone can’t cut isn’t sent', async () => {
  // Built by hand, so that it goes past the check in toFrame and fails only in the queue.
  const frame = { cover: drawnPhoto(40, 50), video: URL.createObjectURL(new Blob(['no video'])), trim: { start: 0, end: 1 } }
  publishPost({ author: EMPTY_PERSON, frames: [frame], caption: 'secret', tags: [] })
  await expect.poll(phases).toEqual(['failed'])
  expect(useUploadJobsStore.getState().jobs[0]!.fail?.why).toBe('uncut')
  // Not even the caption may arrive without the clip.
  expect(await onServer()).toEqual([])
})

/** Captions of the posts on the server, in the order of their arrival. */
async function onServer(): Promise<unknown[]> {
  // Asks for the posts of whoever is signed in now. After another signIn, the posts of the
  // previous user no longer appear here.
  const { data } = fieldsOf(await apiRequest(`/users/${useSessionStore.getState().userId}/posts`))
  return (data as { id: number; caption: string }[]).toSorted((a, b) => a.id - b.id).map(({ caption }) => caption)
}

/** Clears the page's memory, but not the phone's storage. */
async function restart(): Promise<void> {
  // First of all, because the app may send a failed post again at any moment.
  useUploadJobsStore.setState({ jobs: [], known: [] })
  useLocalPosts.setState({ ids: [], at: null })
  // Ends the troubles as well, so a test whose server should go on failing after the restart has
  // to script that again.
  await script('endTroubles')
}

test('a post whose response was lost is published once, even if the app has closed meanwhile', async () => {
  // With 'after', the server handles the request and only its response is lost; with 'before', the
  // request itself never arrives. The high number of times also covers the attempts that the app
  // makes by itself.
  await script('trouble', { on: 'POST /posts', drop: 'after', times: 99 })
  await publishPost(await inputOf([PHOTO], 'once'))
  await expect.poll(phases).toEqual(['waiting'])
  await restart()
  await resumeUploads()
  await expect.poll(phases).toEqual(['done'])
  // The server has received the same post at least twice by now and must have recognized it.
  expect(await onServer()).toEqual(['once'])
  // Emptying the store leaves only the phone's storage, so the second resume proves that a
  // finished post was removed from there.
  useUploadJobsStore.setState({ jobs: [] })
  await resumeUploads()
  expect(phases()).toEqual([])
})

test.each([
  ['sent again', retryUpload, ['done']],
  ['given up', cancelUpload, []],
])('after a restart, a post whose response was lost is listed and counted once, also when it is %s', async (_, end, left) => {
  const countPosts = async () => {
    const response = await apiRequest('/me')
    applyServerCounts(fieldsOf(fieldsOf(response).user).counts as Counts, requestTimeOf(response))
  }
  // After `end`, the test no longer reads the counts itself. The app has to ask for it through
  // this function, and the polls below wait for the result.
  provideSessionSync({ resync: countPosts, refresh: countPosts })
  const counted = () => [myPosts().length, useCountsStore.getState().counts!.posts]
  await script('trouble', { on: 'POST /posts', drop: 'after', times: 99 })
  await publishPost(await inputOf([PHOTO], 'once'))
  await expect.poll(phases).toEqual(['waiting'])
  await restart()
  // Now the server refuses the new attempts, although it still has the post from the first one.
  // The phone thus knows the same post twice: as a waiting job and from the server's list.
  await script('trouble', { on: 'POST /posts', status: 503, times: 99 })
  // The list may be loaded before anything continues the uploads.
  await loadMyPosts(true)
  await countPosts()
  void resumeUploads()
  await expect.poll(phases).toEqual(['waiting'])
  expect(counted()).toEqual([1, 1])
  await script('endTroubles')
  // The counts are read again until there is a response.
  await script('trouble', { on: 'GET /me', status: 503 })
  end(useUploadJobsStore.getState().jobs[0]!.id)
  await expect.poll(phases).toEqual(left)
  // `left` holds the phases that should remain, so its length is also the number of posts to
  // expect in the list, in the count and on the server: 1 if sent again, 0 if given up.
  await expect.poll(counted).toEqual([left.length, left.length])
  expect(await onServer()).toHaveLength(left.length)
})

test('nothing is left of a post that was given up, even if only its response was lost', async () => {
  await script('trouble', { on: 'POST /posts', drop: 'after', times: 99 })
  publishPost(await inputOf([PHOTO], 'never mind'))
  await expect.poll(phases).toEqual(['waiting'])
  await script('endTroubles')
  expect(await onServer()).toEqual(['never mind'])
  await cancelUpload(useUploadJobsStore.getState().jobs[0]!.id)
  expect([phases(), myPosts(), await onServer()]).toEqual([[], [], []])
})

test('a post without a response can be given up, and doesn’t block the next one meanwhile', async () => {
  // Holds a single request until 'letGo', so the second post can get through while the first has
  // no response. 'held' below waits until the server has that request.
  await script('hold', { on: 'POST /posts' })
  for (const caption of ['first', 'second']) publishPost(await inputOf([PHOTO], caption))
  await script('held', { on: 'POST /posts' })
  await expect.poll(phases).toEqual(['working', 'sending'])
  const gone = cancelUpload(useUploadJobsStore.getState().jobs[0]!.id)
  // The first post can't be deleted yet, because its response may still bring an id. It stays as
  // 'leaving' and makes way for the second.
  await expect.poll(phases).toEqual(['leaving', 'done'])
  await script('letGo')
  await gone
  expect([phases(), await onServer()]).toEqual([['done'], ['second']])
})

/** Blocks all other writes to the database. Returns a function that ends this. */
async function blockDatabase(): Promise<() => void> {
  // Opening without a version takes the database as it is. It must exist already, since a newly
  // created one would have no 'posts' store, and the transaction would throw.
  const opening = indexedDB.open('kv-uploads')
  await new Promise((done) => {
    opening.onsuccess = done
  })
  // IndexedDB runs only one writing transaction on a store at a time, so all later ones wait until
  // this one ends.
  const store = opening.result.transaction('posts', 'readwrite').objectStore('posts')
  let busy = true
  // A transaction ends by itself once it has no request left, so each finished count starts the
  // next. When `busy` is false the chain stops, the transaction ends, and the waiting writes go
  // on.
  const goOn = () => {
    if (busy) store.count().onsuccess = goOn
  }
  goOn()
  return () => {
    busy = false
    opening.result.close()
  }
}

test('a post whose response arrives just as it is given up is deleted', async () => {
  await script('hold', { on: 'POST /posts' })
  publishPost(await inputOf([PHOTO], 'never mind'))
  await script('held', { on: 'POST /posts' })
  await expect.poll(phases).toEqual(['working'])
  // The deletion now gets stuck when it writes to the database, which gives the response time to
  // arrive in between.
  const free = await blockDatabase()
  const gone = cancelUpload(useUploadJobsStore.getState().jobs[0]!.id)
  await script('letGo')
  // Local posts have no positive id, so this waits until the server's id has been taken over. Only
  // then may the deletion go on.
  await expect.poll(() => myPosts()[0]!.id).toBeGreaterThan(0)
  free()
  await gone
  expect([phases(), await onServer()]).toEqual([[], []])
})

test('a post that had arrived before the app closed is deleted, even if it is given up before its turn', async () => {
  await script('trouble', { on: 'POST /posts', drop: 'after', times: 99 })
  for (const caption of ['first', 'second']) await publishPost(await inputOf([PHOTO], caption))
  await expect.poll(phases).toEqual(['waiting', 'waiting'])
  await restart()
  // Keeps the first post busy, so that the second is still waiting for its turn when it is given
  // up.
  await script('hold', { on: 'POST /posts' })
  await resumeUploads()
  await script('held', { on: 'POST /posts' })
  // The server has had this post since before the restart. Dropping the job wouldn't be enough:
  // its copy has to be deleted too.
  await cancelUpload(useUploadJobsStore.getState().jobs[1]!.id)
  await script('letGo')
  await expect.poll(phases).toEqual(['done'])
  expect(await onServer()).toEqual(['first'])
})

// Both ways also end the trouble: restart does so itself, and the second row does it before the
// `online` event.
test.each([
  ['at the next start', () => restart().then(resumeUploads)],
  ['when the network returns', () => script('endTroubles').then(() => dispatchEvent(new Event('online')))],
])('what the server has of a post that was given up offline is deleted %s', async (_, goOn) => {
  await script('trouble', { on: 'POST /posts', drop: 'after', times: 99 })
  await publishPost(await inputOf([PHOTO], 'never mind'))
  await expect.poll(phases).toEqual(['waiting'])
  await cancelUpload(useUploadJobsStore.getState().jobs[0]!.id)
  // The job has to remain as 'stuck' after the user has given the post up, because it is what
  // still reminds the app to delete the server's copy.
  expect(phases()).toEqual(['stuck'])
  await goOn()
  await expect.poll(phases).toEqual([])
  expect([myPosts(), await onServer()]).toEqual([[], []])
})

/** Holds back a file until the returned function is called. */
function holdFile(): { url: string; letGo: () => void } {
  const url = URL.createObjectURL(new Blob(['a file']))
  let letGo = () => {}
  // The function given to a promise runs at once, so `letGo` is already the real one when it is
  // returned.
  const held = new Promise<void>((resolve) => {
    letGo = resolve
  })
  const fetchNow = window.fetch
  // Only the request for this one URL waits; all others pass straight through. The test finishing,
  // even by failing, puts the original fetch back.
  window.fetch = async (...request) => {
    if (request[0] === url) await held
    return fetchNow(...request)
  }
  onTestFinished(() => {
    window.fetch = fetchNow
  })
  return { url, letGo }
}

test('a post that was given up before this phone had stored it isn’t published at the next start', async () => {
  const { url, letGo } = holdFile()
  // This video makes the job fail quickly, while the held file of the second frame keeps the post
  // from being stored completely. That opens the gap in which it is given up.
  const broken = { cover: PHOTO.cover, video: URL.createObjectURL(new Blob(['no video'])) }
  const stored = publishPost({ author: EMPTY_PERSON, frames: [broken, { cover: PHOTO.cover, video: url }], caption: '', tags: [] })
  await expect.poll(phases).toEqual(['failed'])
  await cancelUpload(useUploadJobsStore.getState().jobs[0]!.id)
  letGo()
  await stored
  // Storing ends only after the deletion, and it must not leave an entry that the next start would
  // publish.
  await expect.poll(unsentUploads.count).toBe(0)
})

test('a post that was given up while this phone stored it isn’t published later', async () => {
  await script('trouble', { on: 'POST /posts', status: 422 })
  await publishPost(await inputOf([PHOTO], 'never mind'))
  await expect.poll(phases).toEqual(['failed'])
  const { id, input } = useUploadJobsStore.getState().jobs[0]!
  await cancelUpload(id)
  // A large video is written only now.
  await saveUpload(id, input)
  // The entry that was just written is found here. It has to be recognized as given up and
  // removed, not sent.
  await resumeUploads()
  expect([phases(), await unsentUploads.count(), await onServer()]).toEqual([[], 0, []])
})

test('a user who signs out isn’t warned of a post that is just being deleted', async () => {
  await script('trouble', { on: 'POST /posts', drop: 'after', times: 99 })
  await publishPost(await inputOf([PHOTO], 'never mind'))
  await expect.poll(phases).toEqual(['waiting'])
  await cancelUpload(useUploadJobsStore.getState().jobs[0]!.id)
  // The post still counts as unsent, so that `send` is run for it. That finishes the deletion
  // instead of publishing the post.
  expect([phases(), await unsentUploads.count()]).toEqual([['stuck'], 1])
  await script('endTroubles')
  await unsentUploads.send!()
  expect([await unsentUploads.count(), await onServer()]).toEqual([0, []])
})

test('a post that is still being prepared isn’t published by the next user', async () => {
  const { url, letGo } = holdFile()
  // Not awaited, because the promise can't end while the file is held.
  void publishPost({ author: EMPTY_PERSON, frames: [{ cover: url }], caption: 'mine', tags: [] })
  await signIn()
  letGo()
  await publishPost(await inputOf([PHOTO], 'theirs'))
  // Exactly one job: that of the first user must be gone, although its file has become readable
  // under the second user.
  await expect.poll(phases).toEqual(['done'])
  expect(await onServer()).toEqual(['theirs'])
})

test('somebody whom the author has blocked since isn’t tagged', async () => {
  const friends = [await signIn(), await signIn()].map((id) => ({ ...EMPTY_PERSON, id: Number(id) }))
  // The author is a third user. The two before were signed in only to get ids that exist on the
  // server.
  await signIn()
  useBlocksStore.setState({ ids: [friends[0]!.id] })
  const { tags } = await publishAndWait({ ...(await inputOf([PHOTO])), tags: friends })
  expect(tags?.map(({ id }) => id)).toEqual([friends[1]!.id])
})

test('waiting posts are sent in order, after a restart and when the network returns', async () => {
  // The app would send them again by itself, perhaps while only some of them can arrive.
  withoutTimeout(2 * SECOND)
  const captions = ['one', 'two', 'three', 'four', 'five']
  await script('trouble', { on: 'POST /posts', drop: 'before', times: 99 })
  for (const caption of captions) await publishPost(await inputOf([PHOTO], caption))
  const all = (phase: string) => captions.map(() => phase)
  await expect.poll(phases).toEqual(all('waiting'))
  await restart()
  await script('trouble', { on: 'POST /posts', drop: 'before', times: 99 })
  await resumeUploads()
  await expect.poll(phases).toEqual(all('waiting'))
  await script('endTroubles')
  dispatchEvent(new Event('online'))
  await expect.poll(phases).toEqual(all('done'))
  // The captions are sorted by the server's ids, so this fails if the five waiting posts were sent
  // in any other order.
  expect(await onServer()).toEqual(captions)
})

test('a clip whose upload has often broken off is compressed once, and waits until the network has held for a while', async () => {
  withoutTimeout(2 * SECOND)
  const start = globalThis.setTimeout
  let endHold = () => {}
  // Catches the timer of exactly 15 seconds and keeps its function, so that the test can end the
  // wait by calling endHold. All other timers run as usual. If the app's delay changes, the number
  // here has to follow.
  const timeouts = vi.spyOn(globalThis, 'setTimeout').mockImplementation(((run: () => void, ms?: number) => {
    if (ms !== 15 * SECOND) return start(run, ms)
    endHold = run
  }) as typeof setTimeout)
  onTestFinished(() => timeouts.mockRestore())
  // The spy still calls the real method. The encoder is configured for every compression, so the
  // number of calls shows whether the clip was compressed again.
  const encoders = vi.spyOn(VideoEncoder.prototype, 'configure')
  onTestFinished(() => encoders.mockRestore())
  const encodings: number[] = []
  const breaks = () => useUploadJobsStore.getState().jobs.map((job) => job.breaks)
  // Goes through both values, because the app must see a change from unreachable to reachable, and
  // not just the final state.
  const reconnect = () => {
    for (const isUnreachable of [true, false]) useReachability.setState({ isUnreachable })
    dispatchEvent(new Event('online'))
  }
  await script('trouble', { on: 'POST /posts', drop: 'before', times: 99 })
  // The crop makes sure that the clip has to be compressed, as the original may not be sent in its
  // place.
  const film = { ...(await videoUrlToMediaItem(await turnedClip())), crop: { zoom: 2, x: 0, y: 0 } }
  for (const items of [[film], [PHOTO]]) void publishPost(await inputOf(items))
  for (const count of [1, 2, 3]) {
    await expect.poll(breaks).toEqual([count, count])
    await expect.poll(phases).toEqual(['waiting', 'waiting'])
    encodings.push(encoders.mock.calls.length)
    // The trouble ends before the third reconnection, so from then on only the app's own waiting
    // can keep the film back.
    if (count === 3) await script('endTroubles')
    reconnect()
  }
  // Both jobs have broken off three times, but only the clip has to wait. The photo is sent at
  // once.
  await expect.poll(phases).toEqual(['waiting', 'done'])
  // The user learns that a tap sends it at once.
  expect(useUploadJobsStore.getState().jobs[0]!.isResting).toBe(true)
  endHold()
  await expect.poll(phases).toEqual(['done', 'done'])
  // The number after the first attempt is still the number at the end, so the later attempts used
  // the clip that was already compressed.
  expect(encoders).toHaveBeenCalledTimes(encodings[0]!)
})

test.each([
  ['whose connection broke', { drop: 'before' }],
  ['for which the server was too busy', { status: 503 }],
  ['at which the server failed', { status: 500 }],
])('a post %s is sent again automatically, although the phone was never offline', async (_, error) => {
  await script('trouble', { on: 'POST /posts', ...error, times: 99 })
  publishPost(await inputOf([PHOTO], 'on its own'))
  await expect.poll(phases).toEqual(['waiting'])
  // No `online` event follows, so only the app's own timer can start the next attempt.
  await script('endTroubles')
  await expect.poll(phases).toEqual(['done'])
  expect(await onServer()).toEqual(['on its own'])
})

test('a post from the last run counts as unsent, and is sent before the user signs out', async () => {
  await script('trouble', { on: 'POST /posts', drop: 'before', times: 99 })
  await publishPost(await inputOf([PHOTO], 'still here'))
  await expect.poll(phases).toEqual(['waiting'])
  await restart()
  // The restart has emptied the store, so the count has to come from the phone's storage.
  expect(await unsentUploads.count()).toBe(1)
  await unsentUploads.send!()
  expect([await unsentUploads.count(), await onServer()]).toEqual([0, ['still here']])
})

test('when two accounts are merged, a draft keeps its video', async () => {
  const identity = { channel: 'email', value: 'sara@example.com' } as const
  await requestOtp(identity)
  await verifyOtp(identity, '12345')
  // The address now belongs to the first account, and the draft is written by a second user.
  // Confirming the same address for that user merges the two.
  await signIn()
  const url = createFileUrl(new Blob(['a clip']))
  await useDraftsStore.getState().save({ id: 'clip', at: 1, items: [{ ...PHOTO, kind: 'video', url }], caption: '', tags: [] })
  await requestOtp(identity)
  expect(await verifyChannelCode(identity, '12345')).toMatchObject({ merged: true })
  await expect.poll(() => useDraftsStore.getState().drafts.map(({ items }) => items[0]!.url)).toEqual([url])
  // Keeping the URL in the draft isn't enough: the file behind it has to survive the merge as
  // well.
  expect(await (await fetch(url)).text()).toBe('a clip')
})

test('counting the drafts of a user whose session has expired doesn’t change their owner', async () => {
  const userId = await signIn()
  // The user was a guest on this phone before.
  useSessionStore.setState({ formerly: [userId] })
  await useDraftsStore.getState().save({ id: 'd', at: 1, items: [PHOTO], caption: 'Later', tags: [] })
  await storeTokens()
  // Neither a user nor a guest is left in the session, while the draft is still in the phone's
  // storage.
  useSessionStore.setState({ userId: null, guestAt: null })
  useDraftsStore.setState({ drafts: [] })
  expect(await unsentPostDrafts.count()).toBe(1)
  useSessionStore.setState({ userId })
  // Emptied again, so that the second count also reads the storage. If the first count had given
  // the draft to somebody else, its owner would now find none.
  useDraftsStore.setState({ drafts: [] })
  expect(await unsentPostDrafts.count()).toBe(1)
})

test('a guest’s posts are sent once they have an account, also after a restart', async () => {
  // Turns the session into that of a guest: no tokens, no user id, only the time at which the
  // guest began.
  const storeSession = async () => {
    await storeTokens()
    useSessionStore.setState({ userId: null, guestAt: 5 })
  }
  for (const again of [false, true]) {
    await storeSession()
    await publishPost(await inputOf([PHOTO], 'early'))
    await expect.poll(phases).toEqual(['waiting'])
    if (again) await restart()
    await signIn()
    await resumeUploads()
    await expect.poll(phases).toEqual(['done'])
    expect(await onServer()).toEqual(['early'])
    useUploadJobsStore.setState({ jobs: [] })
  }
  await storeSession()
  await publishPost(await inputOf([PHOTO], 'early'))
  await expect.poll(phases).toEqual(['waiting'])
  await restart()
  // Another user.
  await signIn()
  // Without guestAt, nothing connects this user with the guest who wrote the post, so it must not
  // be resumed for them.
  useSessionStore.setState({ guestAt: null })
  await resumeUploads()
  expect(phases()).toEqual([])
})

test('a post is shown in the place that its author has chosen, at home or elsewhere', async () => {
  const [home, away] = [allCities()[0]!, allCities()[1]!]
  // The app names a city by its slug and the server by a number. This table links them: the first
  // city is 1, the second 2.
  useBootstrapStore.getState().set({ cities: [home, away].map(({ id: slug }, k) => ({ id: k + 1, slug })) })
  await apiRequest('/me/place', { method: 'PUT', json: { mode: 'manual', city_id: 1 }, fireAndForget: true })
  const input = await inputOf([PHOTO])
  for (const city of [home, away, undefined]) {
    useUploadJobsStore.setState({ jobs: [] })
    // The last round has no city. Its post must show no place, even though the author lives in the
    // first one.
    expect((await publishAndWait({ ...input, place: city?.name, cityId: city?.id })).place).toEqual(city?.name)
  }
  // If the author wants no place, a lost request must not leave the post in their home city.
  await script('trouble', { on: 'PATCH /posts/:id', status: 503, times: 9 })
  useUploadJobsStore.setState({ jobs: [] })
  const { id, place } = await publishAndWait(input)
  // The post itself has arrived and got the author's home city. The separate request that takes it
  // away is still failing.
  expect(place).toEqual(home.name)
  await script('endTroubles')
  dispatchEvent(new Event('online'))
  // Asks the server directly, because the copy in the app could already look right while the
  // request is still waiting.
  const placeOnServer = async () => fieldsOf(fieldsOf(await apiRequest(`/posts/${id}`)).data).place
  await expect.poll(placeOnServer).toBeNull()
})

test('the place that its author chooses later isn’t replaced by an earlier choice that was still waiting to be sent', async () => {
  useBootstrapStore.getState().set({ cities: [{ id: 1, slug: allCities()[0]!.id }] })
  await script('trouble', { on: 'PATCH /posts/:id', status: 503, times: 1 })
  const post = await publishAndWait(await inputOf([PHOTO]))
  // A post without a place is followed by a request that removes it. That has failed once and now
  // waits in the queue, older than the choice made below.
  expect(queuedKinds()).toContain('post.place')
  expect(await editPost(post, { cityId: 1 })).toEqual({ ok: true })
  dispatchEvent(new Event('online'))
  // The queue has to be empty first, as the old request could otherwise still arrive after the
  // check.
  await expect.poll(queuedKinds).not.toContain('post.place')
  expect((await renewPost(post.id))?.placeId).toBe(1)
})

test('a hidden city is removed from the posts that name it themselves', async () => {
  const [city, other] = allCities()
  useBootstrapStore.getState().set({ cities: [city!, other!].map(({ id: slug }, k) => ({ id: k + 1, slug })) })
  const input = await inputOf([PHOTO])
  for (const { name, id } of [city!, other!]) await publishPost({ ...input, caption: id, place: name, cityId: id })
  await expect.poll(phases).toEqual(['done', 'done'])
  const found = await findPostsIn(city!.id)
  removePlaces(found)
  expect(found).toHaveLength(1)
  // removePlaces isn't awaited, so the server's copy is polled until the place is gone.
  await expect.poll(async () => (await renewPost(found[0]!))?.place).toBeUndefined()
  expect(await findPostsIn(other!.id)).toHaveLength(1)
})

test('a post without a place of its own stays in the city where its author lived, and hides with the author’s city', async () => {
  const [home, next] = allCities()
  useBootstrapStore.getState().set({ cities: [home!, next!].map(({ id: slug }, k) => ({ id: k + 1, slug })) })
  const moveTo = (place: object) => apiRequest('/me/place', { method: 'PUT', json: place, fireAndForget: true })
  await moveTo({ mode: 'manual', city_id: 1 })
  // Names the place without a cityId, so the post has no city of its own and takes that of its
  // author.
  const { id } = await publishAndWait({ ...(await inputOf([PHOTO])), place: home!.name })
  await moveTo({ mode: 'manual', city_id: 2 })
  expect((await renewPost(id))?.place).toEqual(home!.name)
  await moveTo({ mode: 'off' })
  expect((await renewPost(id))?.place).toBeUndefined()
  // findPostsIn returns only posts that name a city themselves. This one already disappears
  // together with the author's city.
  expect(await findPostsIn(home!.id)).toEqual([])
})

/**
 * A function, so that the clip is drawn only in the test that needs it, and not while the table is
 * built.
 */
const clip = async () => videoUrlToMediaItem(await drawnClip(1))
test.each([
  ['by the server', 'video_too_large', { status: 422, body: { error: 'video_too_large' } }, async () => PHOTO],
  ['by a proxy, for its size', 'video_too_large', { status: 413 }, clip],
  ['for an unnamed restriction', 'restricted', { status: 403, body: { error: 'sanctioned' } }, async () => PHOTO],
  ['for today', 'media_cap', { status: 429, body: { error: 'media_cap', resets_at: Date.now() + HOUR } }, async () => PHOTO],
  ['for an unknown time', 'media_cap', { status: 429, body: { error: 'media_cap' } }, async () => PHOTO],
])('a post that was refused %s isn’t uploaded again at the next start, but after a tap', async (_, why, error, item) => {
  await script('trouble', { on: 'POST /posts', ...error })
  await publishPost(await inputOf([await item()]))
  await expect.poll(phases).toEqual(['failed'])
  await restart()
  await resumeUploads()
  // Tells the app that no restriction is left. That would release a post held back by a known one,
  // but a refusal without such an id has to stay failed.
  useAccountStore.getState().hydrate({ sanctions: [] })
  // The server has clearly refused the post, so the app isn't unsure whether it might have
  // arrived.
  expect(useUploadJobsStore.getState().jobs[0]).toMatchObject({ phase: 'failed', isUnsure: false, fail: { why } })
  retryUpload(useUploadJobsStore.getState().jobs[0]!.id)
  await expect.poll(phases).toEqual(['done'])
})

test('a post that a restriction held back is sent once that has ended, and not before', async () => {
  await script('trouble', { on: 'POST /posts', status: 403, body: { error: 'sanctioned', sanction_id: 5, scope: 'post', until: null } })
  await publishPost(await inputOf([PHOTO], 'held back'))
  await expect.poll(phases).toEqual(['failed'])
  await restart()
  await resumeUploads()
  // The restriction has no end date, so a restart alone gives no reason to try again.
  expect(phases()).toEqual(['failed'])
  useAccountStore.getState().hydrate({ sanctions: [] })
  await expect.poll(phases).toEqual(['done'])
})

test('a post whose daily limit ended days ago waits for its author', async () => {
  await script('trouble', { on: 'POST /posts', status: 429, body: { error: 'media_cap', resets_at: Date.now() - 2 * DAY } })
  await publishPost(await inputOf([PHOTO], 'old news'))
  await expect.poll(phases).toEqual(['failed'])
  await restart()
  await resumeUploads()
  // The limit is over, so the reason for the failure is gone. The post nevertheless stays failed
  // until its author taps, as it may be out of date by now.
  await expect.poll(() => useUploadJobsStore.getState().jobs[0]).toMatchObject({ phase: 'failed', fail: undefined })
  expect(await onServer()).toEqual([])
  retryUpload(useUploadJobsStore.getState().jobs[0]!.id)
  await expect.poll(phases).toEqual(['done'])
})

test('an edit with a new photo also removes tags and poll, and keeps the chosen order', async () => {
  const friend = { ...EMPTY_PERSON, id: Number(await signIn()) }
  await signIn()
  const input = await inputOf([PHOTO], 'together')
  const post = await publishAndWait({ ...input, tags: [friend], ask: { question: 'Where?', options: ['Sea', 'Hills'] } })
  expect([post.tags?.length, post.vote?.options.length]).toEqual([1, 2])
  const [first] = post.mediaIds!
  // `addAt` gives the new photo position 0, so the kept one moves to 1. Empty lists remove the
  // tags and the poll, whereas a field that is left out would not ask for any change.
  const changes = { keep: [first!], mentions: [], vote: [], add: input.frames, addAt: [0] }
  await script('trouble', { on: 'POST /posts/:id/edit', status: 422, body: { error: 'words' } })
  expect(await editPost(post, changes)).toEqual({ ok: false, why: 'words' })
  // A refused edit must not be applied in part: the tag is still there.
  expect((await renewPost(post.id))?.tags).toHaveLength(1)
  // The photo may have arrived, too, so the app doesn't say that it is missing.
  await script('trouble', { on: 'POST /posts/:id/edit', drop: 'after', times: 99 })
  expect(await editPost(post, changes)).toEqual({ ok: false, why: 'unsure' })
  await script('endTroubles')
  expect(await editPost(post, changes)).toEqual({ ok: true })
  const [now] = myPosts()
  // The same edit has reached the server several times. Had the photo been added twice at position
  // 0, the kept one would now be at 2.
  expect([now!.tags, now!.vote, now!.mediaIds!.indexOf(first!)]).toEqual([undefined, undefined, 1])
})

test('posts are sent one after another, and a failed one doesn’t block the next', async () => {
  // Without `times`, the trouble hits a single request. The second post gets through, and so does
  // the retry of the first.
  await script('trouble', { on: 'POST /posts', status: 422, body: { error: 'media_cap', resets_at: 5 } })
  for (const caption of ['first', 'second']) publishPost(await inputOf([PHOTO], caption))
  await expect.poll(phases).toEqual(['failed', 'done'])
  const [first] = useUploadJobsStore.getState().jobs
  expect(first!.fail).toMatchObject({ why: 'media_cap', resetsAt: 5 })
  retryUpload(first!.id)
  await expect.poll(phases).toEqual(['done', 'done'])
  // The first post arrives only with its retry, and therefore after the second.
  expect(await onServer()).toEqual(['second', 'first'])
})

test('over the daily limit, further posts aren’t uploaded until it ends, or until the user gets Gold', async () => {
  await script('trouble', { on: 'POST /posts', status: 429, body: { error: 'media_cap', resets_at: Date.now() + HOUR } })
  // The server would accept the second one.
  for (const caption of ['first', 'second']) publishPost(await inputOf([PHOTO], caption))
  // The second post fails although the server never refused it: the limit found by the first
  // applies to the whole queue.
  await expect.poll(phases).toEqual(['failed', 'failed'])
  expect(await onServer()).toEqual([])
  // Both posts have to start by themselves once the user has Gold; nothing here taps on them.
  useWalletStore.setState({ gold: true })
  // beforeEach doesn't reset the wallet, so Gold would otherwise carry over into the following
  // tests.
  onTestFinished(() => void useWalletStore.setState({ gold: false }))
  await expect.poll(phases).toEqual(['done', 'done'])
})

test('a new post doesn’t wait for the next attempt of one that has just failed', async () => {
  // The app would send that again by itself.
  withoutTimeout(2 * SECOND)
  await script('trouble', { on: 'POST /posts', drop: 'before', times: 99 })
  publishPost(await inputOf([PHOTO], 'first'))
  await expect.poll(phases).toEqual(['waiting'])
  await script('endTroubles')
  publishPost(await inputOf([PHOTO], 'second'))
  await expect.poll(phases).toEqual(['waiting', 'done'])
})

test('a post can be edited as soon as it has arrived, even where it was opened before', async () => {
  await script('trouble', { on: 'POST /posts', status: 422 })
  publishPost(await inputOf([PHOTO], 'before'))
  await expect.poll(phases).toEqual(['failed'])
  // Taken before the post arrives, so it still has its local id. The last edit uses this same
  // object, and editPost has to find the server's post from it.
  const local = myPosts()[0]!
  expect(await editPost(local, { caption: 'after' })).toEqual({ ok: false, why: 'busy' })
  retryUpload(useUploadJobsStore.getState().jobs[0]!.id)
  await expect.poll(phases).toEqual(['done'])
  expect(await editPost(local, { caption: 'after' })).toEqual({ ok: true })
  expect(await onServer()).toEqual(['after'])
})
