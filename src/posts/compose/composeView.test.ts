import { expect, test, vi } from 'vitest'
import { useProfileStore } from '#/account/profileStore'
import { createFileUrl } from '#/core/media/videoFiles'
import { useSessionStore } from '#/core/session/sessionStore'
import { cityById } from '#/core/text/cities'
import { EMPTY_PERSON } from '#/people/person'
import { giveDatabases, startPhone } from '../../../dev/phones'
import { createComposeView } from './composeView'
import { fromDraft, newComposition, placeAt, toDraft, toPostInput } from './composition'
import { isDraftVideoLost, useDraftsStore } from './draftsStore'
import { keepAsDraft } from './keepAsDraft'

giveDatabases()
const onPhone = (run: () => Promise<void>) => () =>
  startPhone().runOnPhone(async () => {
    useSessionStore.setState({ userId: '1' })
    useDraftsStore.setState({ drafts: [] })
    await run()
  })

const drafts = () => useDraftsStore.getState().drafts.map(({ caption, auto = false }) => ({ caption, auto }))

test(
  'a post that the user leaves undecided becomes a draft, and one that they discard doesn’t',
  onPhone(async () => {
    for (const caption of ['undecided', 'discarded']) {
      const view = createComposeView({ caption })
      await view.getState().putAside()
      expect(drafts()[0]).toEqual({ caption, auto: true })
      if (caption === 'discarded') view.getState().discard()
      await view.getState().close()
    }
    expect(drafts()).toEqual([{ caption: 'undecided', auto: true }])
  }),
)

test(
  'a post in its author’s own city follows the profile, also as a draft, and one in another city doesn’t',
  onPhone(async () => {
    const showCity = (mode: 'manual' | 'off') => useProfileStore.setState({ place: { mode, cityId: 'shiraz' } })
    showCity('manual')
    const own = toDraft(newComposition())
    expect([own.place?.en, own.cityId]).toEqual(['Shiraz', undefined])
    expect(placeAt(cityById('shiraz')!)).toEqual(newComposition().place)
    // With an id, the published post would still name the city after its author has hidden it.
    expect((await toPostInput(newComposition(), EMPTY_PERSON, {})).cityId).toBeUndefined()
    const other = toDraft({ ...newComposition(), place: placeAt(cityById('tabriz')!) })
    showCity('off')
    expect([own, other].map((draft) => fromDraft(draft).place?.id)).toEqual([undefined, 'tabriz'])
    expect(fromDraft(own).place).toBeUndefined()
  }),
)

test(
  'a draft stays as it was until the user saves it again',
  onPhone(async () => {
    await createComposeView({ caption: 'one' }).getState().saveDraft()
    const view = createComposeView()
    const { openDraft, change, putAside, saveDraft } = view.getState()
    openDraft(useDraftsStore.getState().drafts[0]!)
    change({ caption: 'two' })
    await putAside()
    expect(drafts()).toEqual([
      { caption: 'two', auto: true },
      { caption: 'one', auto: false },
    ])
    expect(await saveDraft()).toBe(true)
    await vi.waitFor(() => expect(drafts()).toEqual([{ caption: 'two', auto: false }]))
  }),
)

test(
  'a removed video is released, unless a draft has it',
  onPhone(async () => {
    const clip = (id: string) => ({ id, kind: 'video' as const, cover: '', url: createFileUrl(new Blob([id])) })
    const [kept, gone] = [clip('kept'), clip('gone')]
    const { addItem, putAside, removeItem } = createComposeView().getState()
    addItem(kept)
    await putAside()
    addItem(gone)
    removeItem(0)
    removeItem(0)
    await vi.waitFor(() => expect(fetch(gone.url)).rejects.toThrow())
    expect(await (await fetch(kept.url)).text()).toBe('kept')
  }),
)

test(
  'a post that is saved while the user goes on leaves another unfinished post its video, and disappears once it is empty',
  onPhone(async () => {
    const clip = (id: string) => ({ id, kind: 'video' as const, cover: '', url: createFileUrl(new Blob([id])) })
    await useDraftsStore.getState().save({ id: 'earlier', at: 1, items: [clip('earlier')], caption: '', tags: [], auto: true })
    const { addItem, saveMeanwhile, removeItem } = createComposeView().getState()
    addItem(clip('new'))
    await saveMeanwhile(true)
    // As after a restart.
    useDraftsStore.setState({ drafts: [] })
    await useDraftsStore.getState().load()
    const itemOf = (id: string) => useDraftsStore.getState().drafts.flatMap(({ items }) => items.find((item) => item.id === id) ?? [])[0]
    expect([!!itemOf('new')!.url, !!itemOf('earlier')!.url]).toEqual([false, true])
    removeItem(0)
    await saveMeanwhile(true)
    expect(itemOf('new')).toBeUndefined()
  }),
)

test(
  'an unfinished post that has lost its video keeps its poll, even if the user only looks at it',
  onPhone(async () => {
    const items = [{ id: 'lost', kind: 'video', cover: '' } as const]
    await useDraftsStore
      .getState()
      .save({ id: 'earlier', at: 1, items, caption: '', tags: [], auto: true, ask: { question: 'Sea?', options: [] } })
    const { openDraft, close } = createComposeView().getState()
    openDraft(useDraftsStore.getState().drafts[0]!)
    await close()
    expect(useDraftsStore.getState().drafts).toMatchObject([{ ask: { question: 'Sea?' } }])
  }),
)

test(
  'a post whose video has disappeared from the phone can still be kept as a draft',
  onPhone(async () => {
    const frames = [{ cover: 'data:,', video: 'blob:gone' }]
    expect(await keepAsDraft({ author: EMPTY_PERSON, frames, caption: 'Sea', tags: [] }, 'a')).toBe(true)
    const [draft] = useDraftsStore.getState().drafts
    expect([draft!.caption, isDraftVideoLost(draft!)]).toEqual(['Sea', true])
  }),
)

test(
  'a video whose sound is off stays silent as a draft',
  onPhone(async () => {
    const frames = [{ cover: 'data:,', video: createFileUrl(new Blob(['clip'])), silent: true }]
    await keepAsDraft({ author: EMPTY_PERSON, frames, caption: '', tags: [] }, 'a')
    expect(fromDraft(useDraftsStore.getState().drafts[0]!).items).toMatchObject([{ silent: true }])
  }),
)

test(
  'an upload that the user turns into a draft again while its video is being stored becomes a single draft',
  onPhone(async () => {
    const input = { author: EMPTY_PERSON, frames: [{ cover: 'data:,', video: createFileUrl(new Blob(['clip'])) }], caption: '', tags: [] }
    await Promise.all([keepAsDraft(input, 'a'), keepAsDraft(input, 'a')])
    expect(useDraftsStore.getState().drafts).toHaveLength(1)
  }),
)

test(
  'a discarded post doesn’t return as a draft if its video took longest to save',
  onPhone(async () => {
    const { addItem, removeItem, putAside, discard } = createComposeView({ caption: 'discarded' }).getState()
    addItem({ id: 'clip', kind: 'video', cover: '', url: createFileUrl(new Blob(['clip'])) })
    const slow = putAside()
    removeItem(0)
    const quick = putAside()
    discard()
    await Promise.all([slow, quick])
    await vi.waitFor(() => expect(drafts()).toEqual([]))
  }),
)

test(
  'a post that the user keeps as a draft keeps its clip, even if the app saves a change of the text at the same moment',
  onPhone(async () => {
    const { addItem, saveDraft, saveMeanwhile } = createComposeView({ caption: 'kept' }).getState()
    addItem({ id: 'clip', kind: 'video', cover: '', url: createFileUrl(new Blob(['clip'])) })
    await Promise.all([saveDraft(), saveMeanwhile(false)])
    expect(drafts()).toEqual([{ caption: 'kept', auto: false }])
    expect(isDraftVideoLost(useDraftsStore.getState().drafts[0]!)).toBe(false)
  }),
)

test.each([
  ['another user signs in isn’t saved for them', null, []],
  ['a guest gets an account becomes a draft there', ['1'], [{ caption: 'open', auto: true }]],
])('a post that is open while %s', (_, formerly, expected) =>
  onPhone(async () => {
    const view = createComposeView({ caption: 'open' })
    useSessionStore.setState({ userId: '2', formerly })
    await view.getState().close()
    expect(drafts()).toEqual(expected)
  })(),
)
