import { createStore } from 'zustand/vanilla'
import { resolveDefaultModel } from '../../chat/index.ts'
import { isFields } from '../../lib/read.ts'
import type { Bootstrap, Role, SessionUser } from '../../lib/session.ts'
import { localStore, STORAGE_KEYS } from '../../lib/storage.ts'
import { readToolMenu, type ToolMenu } from '../../lib/toolMenu.ts'

export interface AccountState {
  user: SessionUser | null
  role: Role
  isOwner: boolean
  canAccessMemory: boolean
  financePanelEnabled: boolean
  /** Which tools the account offers; without it, all of them. */
  toolMenu: ToolMenu | null
  /** Which of them the user wants to see. */
  workspaceMenu: ToolMenu | null
  creativesAvailable: boolean
  /** Whose designs they are: account and user in one text, empty while there are none. */
  creativesScope: string
  /** Whether messages may say where the device is. */
  sharesLocation: boolean
  /** A super admin who looks at the app as this user, and may see what lies behind the answers. */
  canInspect: boolean
  /** Who answers in the chat. */
  model: string
}

export type Account = ReturnType<typeof createAccount>

export function createAccount(session: Bootstrap) {
  return createStore<AccountState>(() => ({
    user: session.user ?? null,
    role: session.role ?? 'client',
    isOwner: false,
    canAccessMemory: session.canAccessMemory === true,
    financePanelEnabled: Boolean(session.financePanelEnabled),
    toolMenu: isFields(session.toolMenu) ? readToolMenu(session.toolMenu) : null,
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
