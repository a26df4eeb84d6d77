/** Who is signed in and what the account may do, as the service wrote it into the page. */
export interface Bootstrap {
  csrfToken?: string
  user?: SessionUser
  role?: Role
  accountId?: number
  canAccessMemory?: boolean
  /** To be read with `readToolMenu`. */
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

/** What the phone shell offers to the web app. A browser page has none of it. */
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
  /** The device can tell its owner by face or finger. */
  available: boolean
  /** The app locks itself. */
  enabled: boolean
  /** "Face ID" */
  label: string
  /** Why it is not available. */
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
    Quorvin?: Bootstrap
    QuorvinMobile?: NativeBridge
    QuorvinReceiptScanner?: ReceiptScanner
    QuorvinKeepAwake?: { set(options: { enabled: boolean }): Promise<unknown> }
  }
}

/** The facts as they are now: a token renewal or a resumed phone app replaces them. */
export function session(): Bootstrap {
  return globalThis.window?.Quorvin ?? {}
}

export function nativeBridge(): NativeBridge | null {
  const bridge = globalThis.window?.QuorvinMobile
  return bridge?.native === true ? bridge : null
}

export const isNativeShell = () => nativeBridge() !== null

export const nativePlatform = (): NativeBridge['platform'] => nativeBridge()?.platform ?? 'web'

export function csrfToken(): string {
  return session().csrfToken || csrfMeta()?.content || ''
}

/** How the assistant is called. */
export const personaName = ({ personaProfile } = session()): string =>
  personaProfile?.name?.trim() || 'Quorvin'

const followers = new Set<() => void>()

/** What became of the facts since the page was made, for all who read or follow them. */
export function changeSession(facts: Partial<Bootstrap>): void {
  window.Quorvin = { ...session(), ...facts }
  for (const tell of followers) tell()
}

/** Calls `changed` when the facts have changed, until the returned function is called. */
export function onSessionChange(changed: () => void): () => void {
  followers.add(changed)
  return () => void followers.delete(changed)
}

/** Keeps a renewed token where every later request finds it. */
export function renewCsrfToken(token: string): void {
  changeSession({ csrfToken: token })
  const meta = csrfMeta()
  if (meta) meta.content = token
}

/** The phone shell draws its own sign-in screen when it starts without a valid session. */
export function goToSignIn(): void {
  if (isNativeShell()) window.location.reload()
  else window.location.assign('/login')
}

function csrfMeta(): HTMLMetaElement | null {
  return globalThis.document?.querySelector<HTMLMetaElement>('meta[name="csrf-token"]') ?? null
}
