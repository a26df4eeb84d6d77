/** The signed-in user and the account's features, as the service writes them into the page. */
export interface SessionData {
  csrfToken?: string
  user?: SessionUser
  role?: Role
  accountId?: number
  canAccessMemory?: boolean
  /** The tools in the user's menu. Read them with `readToolMenu`. */
  toolMenu?: unknown
  clientToolAccess?: Record<string, boolean> | null
  financePanelEnabled?: boolean
  persona?: string
  personaProfile?: PersonaProfile | null
  chatAvatarEnabled?: boolean
  logoUrl?: string
  displayName?: string
  themeCss?: string
  mobile?: { pusherKey?: string; pusherCluster?: string }
  emailSlug?: string
  driveConfig?: { clientId: string; apiKey: string; projectNumber: string }
}

export type Role = 'client' | 'staff' | 'admin' | 'super_admin'

export interface SessionUser {
  id: number
  name?: string
  preferred_name?: string
  preferred_model?: string
  account_id?: number
  getting_started_progress?: Record<string, unknown> | string | null
}

export interface PersonaProfile {
  key?: string
  name?: string
  voice_key?: string
  avatar_url?: string
  [field: string]: unknown
}

/**
 * The native functions that the phone app provides to the web app. They are missing in browsers.
 */
export interface NativeBridge {
  native: true
  platform: 'ios' | 'android' | 'web'
  biometricsEnabled: boolean
  openWebsite(url: string): Promise<void>
  navigate(url: string): void
  assetUrl(path: string): string
  deleteAccount(password: string, reason: string, scope: string): Promise<Record<string, unknown>>
  logout(): Promise<void>
  captureDocument(): Promise<File[]>
  captureVideo(): Promise<File[]>
  choosePhotos(): Promise<File[]>
  takePendingAttachments(): File[]
  biometricStatus(): Promise<BiometricStatus>
  enableBiometric(): Promise<{ enabled: true; label: string }>
  disableBiometric(): Promise<{ enabled: false }>
}

export interface BiometricStatus {
  /** Whether the device can identify its owner by face or fingerprint. */
  available: boolean
  /**
   * Whether the user has turned on the app lock, which asks for identification by face or
   * fingerprint.
   */
  enabled: boolean
  /** The name of the device's method to identify its owner, such as "Face ID". */
  label: string
  /** Why the device can't identify its owner by face or fingerprint. */
  reason?: string
}

interface ReceiptScanner {
  scan(kind: 'receipt' | 'document'): Promise<File[]>
  stage(files: File[]): void
  hasPending(): boolean
  takePending(): File[]
}

declare global {
  interface Window {
    Quorvin?: SessionData
    QuorvinMobile?: NativeBridge
    QuorvinReceiptScanner?: ReceiptScanner
    QuorvinKeepAwake?: { set(options: { enabled: boolean }): Promise<unknown> }
  }
}

/** Returns the current session data. Don't store it, because it can be replaced. */
export function getSession(): SessionData {
  return globalThis.window?.Quorvin ?? {}
}

export function getNativeBridge(): NativeBridge | null {
  const bridge = globalThis.window?.QuorvinMobile
  return bridge?.native === true ? bridge : null
}

export const isNativeApp = () => getNativeBridge() !== null

export const nativePlatform = (): NativeBridge['platform'] => getNativeBridge()?.platform ?? 'web'

export function csrfToken(): string {
  return getSession().csrfToken || findCsrfMetaElement()?.content || ''
}

/** Returns the assistant's name. */
export const personaName = ({ personaProfile } = getSession()): string =>
  personaProfile?.name?.trim() || 'Quorvin'

const sessionListeners = new Set<() => void>()

/** Changes the session data and notifies everything that depends on it. */
export function changeSession(changes: Partial<SessionData>): void {
  window.Quorvin = { ...getSession(), ...changes }
  for (const listener of sessionListeners) listener()
}

/** Calls `listener` each time the session data changes, until the returned function is called. */
export function onSessionChange(listener: () => void): () => void {
  sessionListeners.add(listener)
  return () => void sessionListeners.delete(listener)
}

/** Stores a renewed CSRF token, so that all later requests use it. */
export function storeCsrfToken(token: string): void {
  changeSession({ csrfToken: token })
  const meta = findCsrfMetaElement()
  if (meta) meta.content = token
}

/**
 * Opens the sign-in page. In the phone app, reloading is enough: it shows its own sign-in screen if
 * it starts without a valid session.
 */
export function goToSignIn(): void {
  if (isNativeApp()) window.location.reload()
  else window.location.assign('/login')
}

function findCsrfMetaElement(): HTMLMetaElement | null {
  return globalThis.document?.querySelector<HTMLMetaElement>('meta[name="csrf-token"]') ?? null
}
