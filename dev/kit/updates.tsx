import { useEffect, useEffectEvent } from 'react'
import { type Bootstrap, useBootstrapStore } from '#/core/access/bootstrapStore'
import { isNative } from '#/core/device/nativeShell'
import type { UpdateProgress } from '#/core/device/updater'
import { useSessionStore } from '#/core/session/sessionStore'
import { Button } from '#/ui/kit/buttons/Button'
import { BundleUpdateSheet } from '#/updates/BundleUpdateSheet'
import { useBundleStore } from '#/updates/bundleStore'
import { useDownloadStore } from '#/updates/downloadStore'
import { UpdateDownloadPill } from '#/updates/UpdateDownloadPill'
import { UpdateSheet } from '#/updates/UpdateSheet'
import { markUpdateSheetShown } from '#/updates/updateStore'
import { Example, Row } from './Example'

const version = { latest: '2.4.0', build: 4_500_000, download_url: 'https://cdn.example/kivora.apk' }
const changelog = {
  fa: '- گفت‌وگوها دو برابر تندتر باز می‌شوند\n- تخته‌های تازه برای منچ\n- نقشهٔ اطراف، حالا با حالت شب',
  en: '- Chats open twice as fast\n- New boards for Ludo\n- The map around you has a night mode',
}

interface Scene {
  word?: Bootstrap
  progress?: UpdateProgress
  minimised?: boolean
  retired?: boolean
}

const SCENES: Record<string, Scene> = {
  soft: { word: { version: { ...version, changelog } } },
  plain: { word: { version: { ...version, download_url: undefined } } },
  forced: { word: { version, must_update: true } },
  downloading: { word: { version: { ...version, changelog } }, progress: { state: 'downloading', pct: 42 } },
  ready: { word: { version }, progress: { state: 'ready', pct: 100 } },
  damaged: { word: { version }, progress: { state: 'bad-signature' } },
  pill: { word: { version }, progress: { state: 'downloading', pct: 42 }, minimised: true },
  bundle: { word: { bundle: { mode: 'soft' } } },
  retired: { retired: true },
}

function playScene({ word = {}, progress, minimised = false, retired = false }: Scene): void {
  if (minimised) markUpdateSheetShown()
  useSessionStore.setState({ userId: '1' })
  useBootstrapStore.getState().set(word)
  useDownloadStore.setState({ progress: progress ?? null, minimised })
  useBundleStore.setState({ pending: word.bundle ? 'b1' : null, retired, snoozedFor: null })
}

export default function Updates() {
  const playRequestedScene = useEffectEvent(() => {
    const asked = new URLSearchParams(location.search).get('open')
    if (asked && SCENES[asked]) playScene(SCENES[asked])
  })
  useEffect(() => playRequestedScene(), [])
  return (
    <Example title="Updates" note={isNative ? '' : 'only in the shell: ?only=updates&shell&open=soft'}>
      <Row>
        {Object.entries(SCENES).map(([name, scene]) => (
          <Button key={name} onClick={() => playScene(scene)}>
            {name}
          </Button>
        ))}
      </Row>
      <UpdateSheet />
      <BundleUpdateSheet />
      <UpdateDownloadPill />
    </Example>
  )
}
