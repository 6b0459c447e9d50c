import type { Plugins, Reply } from './installShell.ts'

const done: Reply = {}
const grantedReply = (...kinds: string[]): Reply => ({ answer: Object.fromEntries(kinds.map((kind) => [kind, 'granted'])) })

/** A white pixel, for every call that returns a picture. */
const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='

/** A fast phone with all plugins and all permissions granted. */
const PHONE: Plugins = {
  App: {
    getInfo: { answer: { id: 'app.kivora', name: 'Kivora', version: '2.1.0', build: '4201000' } },
    getLaunchUrl: { answer: undefined },
    exitApp: done,
  },
  Device: {
    getId: { answer: { identifier: 'A1B2C3D4E5F60718' } },
    getInfo: { answer: { manufacturer: 'Kivora', model: 'Stand-in', operatingSystem: 'android', osVersion: '14', isVirtual: false } },
  },

  Haptics: { impact: done, notification: done },
  Keyboard: { hide: done },
  SystemBars: { setStyle: done },
  GestureExclusion: { set: done },

  Camera: {
    checkPermissions: grantedReply('camera', 'photos'),
    requestPermissions: grantedReply('camera', 'photos'),
    getPhoto: { answer: { webPath: PICTURE, format: 'gif' } },
    pickImages: { answer: { photos: [{ webPath: PICTURE, format: 'gif' }] } },
  },
  MicPermission: { checkPermissions: grantedReply('microphone'), requestPermissions: grantedReply('microphone') },
  NativeSettings: { open: done },
  MediaRoll: {
    access: { answer: { access: 'full', blocked: false } },
    request: { answer: { access: 'full', blocked: false } },
    list: { answer: { granted: true, items: [], more: false, access: 'full' } },
    albums: { answer: { albums: [], total: 0 } },
  },

  ImageShare: { share: { answer: { via: 'sheet' } }, shareText: done, save: { answer: { saved: true } } },
  ClipboardRead: { read: { answer: { text: '' } } },
  ContactPick: { pick: { answer: { cancelled: false, name: 'Sara', phone: '+989121234567' } } },
  AppLauncher: { openUrl: { answer: { completed: true } } },

  KvUpdater: {
    start: {
      emits: [
        { event: 'progress', data: { state: 'downloading', pct: -1 } },
        { event: 'progress', data: { state: 'downloading', pct: 40 }, after: 800 },
        { event: 'progress', data: { state: 'downloading', pct: 90 }, after: 800 },
        { event: 'progress', data: { state: 'ready', pct: 100 }, after: 800 },
      ],
    },
    cancel: { emits: [{ event: 'progress', data: { state: 'idle' } }] },
    install: done,
    openInstallSettings: done,
  },
  BundleUpdater: {
    current: { answer: { bundle: { id: 'builtin', version: '', status: 'success' } } },
    list: { answer: { bundles: [] } },
    download: { answer: { id: 'b1', version: '', status: 'success' } },
    next: done,
    reset: done,
    reload: done,
    delete: done,
    notifyAppReady: done,
  },

  PushNotifications: {
    checkPermissions: grantedReply('receive'),
    requestPermissions: grantedReply('receive'),
    register: { emits: [{ event: 'registration', data: { value: 'stand-in-push-token' } }] },
    unregister: done,
    createChannel: done,
    getDeliveredNotifications: { answer: { notifications: [] } },
    removeDeliveredNotifications: done,
  },
  FirebaseAnalytics: { setEnabled: done, setUserProperty: done, setCurrentScreen: done, logEvent: done },
  InstallReferrer: { get: { answer: { referrer: '' } } },
  InstallStamp: { get: { answer: { stamp: '' } } },

  AdiveryAds: { preload: { answer: { ready: true }, delay: 300 }, play: { answer: { completed: true }, delay: 1500 } },
  TapsellAds: { preload: { answer: { ready: true }, delay: 300 }, play: { answer: { completed: true }, delay: 1500 } },
  VoiceSession: { caps: { answer: { passive: true } }, update: done, clear: done },
  EmojiPanel: { open: done, close: done },
}

/** The phone with changes: a different response for a call, or null for a missing plugin. */
export function phonePlugins(changes: Record<string, Record<string, Reply> | null> = {}): Plugins {
  const plugins = structuredClone(PHONE)
  for (const [name, methods] of Object.entries(changes)) {
    if (methods) plugins[name] = { ...plugins[name], ...methods }
    else delete plugins[name]
  }
  // Photos are chosen outside the app, so Android reports this permission as granted, whatever the user allows.
  for (const method of ['checkPermissions', 'requestPermissions'])
    Object.assign(plugins.Camera?.[method]?.answer ?? {}, { photos: 'granted' })
  return plugins
}
