import type { NativeBridge } from '../../lib/session.ts'

export type Platform = NativeBridge['platform']

/**
 * The functions of the phone that the shell needs. `native.ts` implements them with the native
 * host, and `desktop/` simulates them in desktop browsers.
 */
export interface Device {
  platform: Platform
  /** Whether the page runs in a native host. Also true if a desktop browser simulates the phone. */
  isNative: boolean
  secrets: Secrets
  lifecycle: Lifecycle
  browser: InAppBrowser
  push: Push
  camera: Camera
  /**
   * Scans receipts and documents. Null if the phone app doesn't include the native scanner plugin.
   * On desktop, a file picker replaces it.
   */
  scanner: Scanner | null
  keepAwake: Window['QuorvinKeepAwake'] | null
  /** Opens the sign-in page on iOS and resolves to the URL that it ends on. */
  signIn(url: string): Promise<string>
  /** Returns the files that other apps have shared since the last call. */
  takeSharedFiles(): Promise<DeviceFile[]>
  /** Returns the URL under which the page can read a file of the device. */
  fileUrl(path: string): string
}

/**
 * Secure storage for secrets such as the access token. On iOS, they can only be read on this
 * device, once it has been unlocked after a restart.
 */
interface Secrets {
  setUp(): Promise<void>
  read(key: SecretKey): Promise<string | null>
  write(key: SecretKey, value: string): Promise<void>
  remove(key: SecretKey): Promise<void>
}

export type SecretKey =
  | 'access_token'
  | 'device_id'
  | 'auth_state'
  | 'auth_verifier'
  | 'consumed_auth_code'
  | 'pending_deep_link'
  | 'biometric_enabled'

interface Lifecycle {
  launchUrl(): Promise<string | null>
  onOpenedUrl(listener: (url: string) => void): Promise<unknown>
  onForeground(listener: () => void): Promise<unknown>
  /**
   * Sets the listener for Android's Back button. It replaces the button's default behavior, so it
   * has to handle every case. Not used on other platforms.
   */
  onBack(listener: () => void): Promise<unknown>
  /** Leaves the app and shows the phone's home screen. The app keeps running in the background. */
  leave(): Promise<void>
  /**
   * If the system closes the app while the camera or the scanner is open, the listener receives the
   * photo or scan after the app has restarted.
   */
  onRestored(listener: (result: Restored) => void): Promise<unknown>
}

export type Restored = { photo: CameraResult } | { scan: ScanResult }

interface InAppBrowser {
  open(url: string, options?: { fullScreen: boolean }): Promise<void>
  close(): Promise<void>
  onFinished(listener: () => void): Promise<unknown>
}

export interface Push {
  permission(): Promise<PushPermission>
  askPermission(): Promise<PushPermission>
  /** Requests this device's push token, which is passed to `onToken`. */
  register(): Promise<void>
  onToken(listener: (token: string) => void): Promise<unknown>
  onFailure(listener: (error: unknown) => void): Promise<unknown>
  onTap(listener: (data: Record<string, unknown>) => void): Promise<unknown>
}

export type PushPermission = 'granted' | 'denied' | 'prompt' | 'prompt-with-rationale'

interface Camera {
  takePhoto(): Promise<CameraResult>
  recordVideo(): Promise<CameraResult>
  choosePhotos(limit: number): Promise<CameraResult[]>
}

export interface CameraResult {
  isVideo: boolean
  path?: string | undefined
  /** File format of the photo or video, for example "jpeg". */
  format?: string | undefined
}

interface Scanner {
  isSupported(): Promise<boolean>
  scan(kind: ScanKind): Promise<ScanResult>
  cleanUp(paths: string[]): Promise<void>
}

export type ScanKind = 'receipt' | 'document'

export interface ScanResult {
  kind: ScanKind
  files: DeviceFile[]
}

export interface DeviceFile {
  path: string
  name?: string
  mime?: string
}
