import { createStore } from 'zustand/vanilla'
import { resolveDefaultModel } from '../../chat/index.ts'
import { isObjectWithFields } from '../../lib/read.ts'
import type { SessionData, Role, SessionUser } from '../../lib/session.ts'
import { localStore, STORAGE_KEYS } from '../../lib/storage.ts'
import { readToolMenu, type ToolMenu } from '../../lib/toolMenu.ts'

export interface AccountState {
  user: SessionUser | null
  role: Role
  isOwner: boolean
  canAccessMemory: boolean
  financePanelEnabled: boolean
  /** The tools that the account offers. Null means all of them. */
  toolMenu: ToolMenu | null
  /** The tools that the user wants to see. Null until they have loaded. */
  workspaceMenu: ToolMenu | null
  creativesAvailable: boolean
  /**
   * IDs of the account and user that the designs belong to, for example "12:34". Empty if Creatives
   * isn't available.
   */
  creativesScope: string
  /** Whether messages can include the device's location. */
  sharesLocation: boolean
  /**
   * Whether the user is a super admin who is impersonating someone, and can therefore see how
   * answers were made.
   */
  canInspect: boolean
  /** Id of the AI model that answers in the chat. */
  model: string
}

export type Account = ReturnType<typeof createAccountStore>

export function createAccountStore(session: SessionData) {
  return createStore<AccountState>(() => ({
    user: session.user ?? null,
    role: session.role ?? 'client',
    isOwner: false,
    canAccessMemory: session.canAccessMemory === true,
    financePanelEnabled: Boolean(session.financePanelEnabled),
    toolMenu: isObjectWithFields(session.toolMenu) ? readToolMenu(session.toolMenu) : null,
    workspaceMenu: null,
    creativesAvailable: false,
    creativesScope: '',
    sharesLocation: false,
    canInspect: false,
    model: resolveDefaultModel(
      session.user?.preferred_model || localStore.read(STORAGE_KEYS.model) || '',
    ),
  }))
}
