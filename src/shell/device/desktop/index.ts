import type { CameraResult, Device, DeviceFile, PushPermission, Restored } from '../device.ts'
import { closeBrowserPopup, listenForAppUrls, openBrowserPopup } from './browserWindow.ts'
import { memory } from './memory.ts'
import { pickFiles } from './pickFiles.ts'

const listeners = {
  url: (_url: string) => {},
  foreground: () => {},
  back: () => {},
  browserClosed: () => {},
  pushToken: (_token: string) => {},
  tap: (_data: Record<string, unknown>) => {},
}
/**
 * Platform of the simulated phone. Depends on the device that is selected in the browser's
 * developer tools.
 */
const platform = /iPhone|iPad/.test(navigator.userAgent) ? 'ios' : 'android'

/** Simulates a phone in a desktop browser. */
export const device: Device = {
  platform,
  isNative: true,
  keepAwake: { set: async () => {} },
  fileUrl: (path) => path,

  signIn: (url) =>
    new Promise((resolve, reject) => {
      const rejectAsCancelled = () =>
        reject(Object.assign(new Error('Cancelled'), { code: 'AUTH_CANCELLED' }))
      openBrowserPopup(url, rejectAsCancelled)
      listenForAppUrls((callback) => {
        resolve(callback)
        closeBrowserPopup()
      })
    }),

  takeSharedFiles: async () => JSON.parse((await memory.take('shared')) ?? '[]') as DeviceFile[],

  secrets: { setUp: async () => {}, ...memory },

  lifecycle: {
    launchUrl: () => memory.read('launch-url'),
    // Report the URL that launched the app here, too, although it is already in `launchUrl`,
    // because native hosts also report it twice.
    async onOpenedUrl(listener) {
      listeners.url = listener
      const url = await memory.take('opened-url')
      if (url) listener(url)
    },
    onForeground: async (listener) => void (listeners.foreground = listener),
    onBack: async (listener) => void (listeners.back = listener),
    leave: async () => console.info('The phone shows its home screen.'),
    async onRestored(listener) {
      const result = await memory.take('restored')
      if (result) listener(JSON.parse(result) as Restored)
    },
  },

  browser: {
    open: async (url) => openBrowserPopup(url, () => listeners.browserClosed()),
    close: async () => closeBrowserPopup(),
    onFinished: async (listener) => void (listeners.browserClosed = listener),
  },

  push: {
    permission: async () => ((await memory.read('push')) ?? 'prompt') as PushPermission,
    async askPermission() {
      const answer = window.confirm('Quorvin would like to send you notifications.')
      await memory.write('push', answer ? 'granted' : 'denied')
      return answer ? 'granted' : 'denied'
    },
    register: async () => listeners.pushToken('desktop-push-token'),
    onToken: async (listener) => void (listeners.pushToken = listener),
    onFailure: async () => {},
    onTap: async (listener) => void (listeners.tap = listener),
  },

  camera: {
    takePhoto: async () => (await pickMedia('image/*'))[0]!,
    recordVideo: async () => (await pickMedia('video/*'))[0]!,
    choosePhotos: () => pickMedia('image/*', true),
  },

  scanner: {
    isSupported: async () => true,
    scan: async (kind) => ({ kind, files: await pickFiles('image/*,application/pdf', true) }),
    cleanUp: async (paths) => paths.forEach((path) => URL.revokeObjectURL(path)),
  },
}

async function pickMedia(accept: string, multiple = false): Promise<CameraResult[]> {
  const files = await pickFiles(accept, multiple)
  return files.map(({ path, mime = '' }) => {
    const [kind, format] = mime.split('/')
    return { isVideo: kind === 'video', path, format }
  })
}

if (platform === 'android') listenForAppUrls((url) => listeners.url(url))

/** For the console and for tests: simulates events that come from outside the app. */
const controls = {
  /** Simulates that another app or a message opens a link: `phone.open('quorvin://thread/12')`. */
  open: (url: string) => listeners.url(url),
  /**
   * Simulates that another app shares files. The page must be able to load them:
   * `phone.share('/quorvin-icon.png')`.
   */
  async share(...paths: string[]) {
    const files = paths.map((path) => ({ path, name: path.split('/').at(-1) }))
    await memory.write('shared', JSON.stringify(files))
    listeners.foreground()
  },
  comeBack: () => listeners.foreground(),
  /** Simulates Android's Back button. */
  back: () => listeners.back(),
  /** Simulates a tap on a notification: `phone.tap({ thread_id: 12 })`. */
  tap: (data: Record<string, unknown>) => listeners.tap(data),
  /** Closes the app and starts it again, optionally with a link. */
  async restart(url?: string, restored?: Restored) {
    for (const key of ['launch-url', 'opened-url'])
      await (url ? memory.write(key, url) : memory.remove(key))
    if (restored) await memory.write('restored', JSON.stringify(restored))
    window.name = ''
    window.location.assign('./')
  },
}

declare global {
  interface Window {
    phone: typeof controls
  }
}
window.phone = controls
