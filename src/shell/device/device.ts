import type { NativeBridge } from '../../lib/session.ts'

export type Platform = NativeBridge['platform']

/**
 * Everything that the shell asks of the phone. `native.ts` passes it on to the native host; the
 * build for desktop browsers puts `desktop/` in its place.
 */
export interface Device {
  platform: Platform
  /** A native host runs the page. */
  isNative: boolean
  secrets: Secrets
  lifecycle: Lifecycle
  browser: InAppBrowser
  push: Push
  camera: Camera
  /** Missing where the host has none. */
  scanner: Scanner | null
  keepAwake: Window['QuorvinKeepAwake'] | null
  /** The sign-in session of iOS: opens the page and resolves to the address that it ends on. */
  signIn(url: string): Promise<string>
  /** Files that other apps shared and that were not taken before. */
  takeSharedFiles(): Promise<DeviceFile[]>
  /** The address under which the page can read a file of the device. */
  fileUrl(path: string): string
}

/** Readable on this device alone, and only once it was unlocked. */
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
  /** Android alone has a Back for all apps. Whoever hears it has to do all that it does. */
  onBack(listener: () => void): Promise<unknown>
  /** Shows the home screen; the app goes on behind it. */
  leave(): Promise<void>
  /** What the camera or the scanner brought back after the system had ended the app meanwhile. */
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
  /** Asks for this device's token, which `onToken` hears. */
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
  /** For example "jpeg". */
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
