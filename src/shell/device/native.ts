/*
 * Implements the `Device` interface on top of Capacitor plugins and converts their answers to the
 * shell's own types. Which optional plugins exist is decided once, while the module loads: without
 * them, `keepAwake` and `scanner` are null and `push` does nothing. The secrets need `setUp` to
 * finish before any other call, as `bootShell` ensures.
 */
import { KeychainAccess, SecureStorage } from '@aparajita/capacitor-secure-storage'
import { App } from '@capacitor/app'
import { Browser } from '@capacitor/browser'
import {
  Camera,
  CameraDirection,
  EncodingType,
  MediaType,
  MediaTypeSelection,
  type MediaResult,
} from '@capacitor/camera'
import { Capacitor, registerPlugin } from '@capacitor/core'
import { PushNotifications } from '@capacitor/push-notifications'
import type { CameraResult, Device, DeviceFile, Push, ScanKind, ScanResult } from './device.ts'

/**
 * The string has to match the name under which the native host registers the plugin. Registering
 * doesn't fail if the plugin is absent; only calls to it do.
 */
const NativeAuthentication = registerPlugin<{
  start(options: { url: string; callbackScheme: string }): Promise<{ url: string }>
}>('NativeAuthentication')
const NativeShareTarget = registerPlugin<{ consume(): Promise<{ files?: DeviceFile[] }> }>(
  'NativeShareTarget',
)
const QuorvinScanner = registerPlugin<{
  available(): Promise<{ supported?: boolean }>
  scan(options: { kind: ScanKind }): Promise<ScanResult>
  cleanup(options: { paths: string[] }): Promise<void>
}>('QuorvinScanner')

const isNative = Capacitor.isNativePlatform()
/**
 * Checks `isNative` first, so that in a plain browser the result is false even for plugins with a
 * web implementation.
 */
const hasNativePlugin = (plugin: string) => isNative && Capacitor.isPluginAvailable(plugin)

export const device: Device = {
  platform: Capacitor.getPlatform() as Device['platform'],
  isNative,
  keepAwake: hasNativePlugin('MeetingKeepAwake') ? registerPlugin('MeetingKeepAwake') : null,
  // The web view can't load a raw device path, so this turns it into a URL that it can.
  fileUrl: (path) => Capacitor.convertFileSrc(path),

  async signIn(url) {
    const answer = await NativeAuthentication.start({ url, callbackScheme: 'quorvin' })
    return answer.url
  },

  async takeSharedFiles() {
    // Outside a native host there is no plugin to ask, and the call would reject.
    if (!isNative) return []
    const { files } = await NativeShareTarget.consume()
    return Array.isArray(files) ? files : []
  },

  secrets: {
    async setUp() {
      // The prefix becomes part of each stored key: `access_token` is kept as
      // `quorvin_mobile_access_token`. A read before this line would look for a different key and
      // find nothing.
      await SecureStorage.setKeyPrefix('quorvin_mobile_')
      await SecureStorage.setSynchronize(false)
      await SecureStorage.setDefaultKeychainAccess(KeychainAccess.afterFirstUnlockThisDeviceOnly)
    },
    async read(key) {
      // `false` turns off the plugin's date conversion. Otherwise a string that looks like an ISO
      // date would come back as a `Date`, and the check below would turn it into null.
      const value = await SecureStorage.get(key, false)
      return typeof value === 'string' ? value : null
    },
    write: (key, value) => SecureStorage.set(key, value, false),
    async remove(key) {
      await SecureStorage.remove(key)
    },
  },

  lifecycle: {
    launchUrl: async () => (await App.getLaunchUrl())?.url ?? null,
    onOpenedUrl: (listener) => App.addListener('appUrlOpen', ({ url }) => listener(url)),
    onForeground: (listener) =>
      App.addListener('appStateChange', ({ isActive }) => {
        // The event also fires when the app goes to the background, which must not count as a
        // return.
        if (isActive) listener()
      }),
    onBack: (listener) => App.addListener('backButton', listener),
    leave: () => App.minimizeApp(),
    onRestored: (listener) =>
      App.addListener('appRestoredResult', ({ pluginId, success, data }) => {
        // Drops failed or empty results, so the listener only gets results that carry data. Those
        // of plugins other than the two below are ignored as well.
        if (!success || !data) return
        if (pluginId === 'QuorvinScanner') listener({ scan: data as ScanResult })
        if (pluginId === 'Camera') listener({ photo: toCameraResult(data as MediaResult) })
      }),
  },

  browser: {
    // If `fullScreen` is false, the spread adds nothing, and the plugin uses its default
    // presentation.
    open: (url, { fullScreen } = { fullScreen: false }) =>
      Browser.open({ url, ...(fullScreen && { presentationStyle: 'fullscreen' }) }),
    close: () => Browser.close(),
    onFinished: (listener) => Browser.addListener('browserFinished', listener),
  },

  push: hasNativePlugin('PushNotifications') ? createNativePushClient() : createNoOpPushClient(),

  camera: {
    async takePhoto() {
      // `includeMetadata` is needed here and in the methods below, because `toCameraResult` takes
      // the file format from the metadata.
      const photo = await Camera.takePhoto({
        quality: 92,
        correctOrientation: true,
        encodingType: EncodingType.JPEG,
        saveToGallery: false,
        cameraDirection: CameraDirection.Rear,
        editable: 'no',
        presentationStyle: 'fullscreen',
        includeMetadata: true,
      })
      return toCameraResult(photo)
    },
    async recordVideo() {
      const options = { saveToGallery: false, includeMetadata: true, isPersistent: false }
      return toCameraResult(await Camera.recordVideo(options))
    },
    async choosePhotos(limit) {
      const { results } = await Camera.chooseFromGallery({
        mediaType: MediaTypeSelection.Photo,
        allowMultipleSelection: true,
        limit,
        includeMetadata: true,
        presentationStyle: 'fullscreen',
      })
      return results.map(toCameraResult)
    },
  },

  scanner: hasNativePlugin('QuorvinScanner')
    ? {
        // `supported` is optional, so a missing value counts as not supported.
        isSupported: async () => (await QuorvinScanner.available()).supported === true,
        scan: (kind) => QuorvinScanner.scan({ kind }),
        cleanUp: (paths) => QuorvinScanner.cleanup({ paths }),
      }
    : null,
}

const toCameraResult = ({ type, webPath, uri, metadata }: MediaResult): CameraResult => ({
  isVideo: type === MediaType.Video,
  path: webPath || uri,
  format: metadata?.format,
})

/**
 * Has to remain a hoisted function declaration, because `device` calls it above while the module
 * is still loading.
 */
function createNativePushClient(): Push {
  return {
    permission: async () => (await PushNotifications.checkPermissions()).receive,
    askPermission: async () => (await PushNotifications.requestPermissions()).receive,
    register: () => PushNotifications.register(),
    onToken: (listener) =>
      PushNotifications.addListener('registration', ({ value }) => listener(value)),
    onFailure: (listener) => PushNotifications.addListener('registrationError', listener),
    // A notification without data gives the listener an empty object, so it can read keys without
    // a null check.
    onTap: (listener) =>
      PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
        listener((notification.data ?? {}) as Record<string, unknown>),
      ),
  }
}

/**
 * Replaces the functions for push notifications if the native host lacks the plugin for them,
 * because every call to the plugin would fail.
 */
function createNoOpPushClient(): Push {
  // Resolves at once and ignores its arguments, so listeners passed to this client are never
  // called.
  const doNothing = async () => {}
  return {
    permission: async () => 'denied',
    askPermission: async () => 'denied',
    register: doNothing,
    onToken: doNothing,
    onFailure: doNothing,
    onTap: doNothing,
  }
}
