import type { PanelId } from '../../lib/panels.ts'
import type { Role } from '../../lib/session.ts'
import type { ToolMenu } from '../../lib/toolMenu.ts'

/** Current data of the app for panels. A panel re-renders when the values that it reads change. */
export interface AppFacts extends AccountMenus {
  threadId: number | null
  role: Role
  model: string
  personaName: string
  /**
   * Ids of the account and the user whose designs are displayed: "12:34". Empty if the account
   * can't use the Creatives panel.
   */
  creativesScope: string
  /**
   * Whether the user can open the QA Inspector, which shows how the assistant's responses were
   * created. Only super admins can, while they are impersonating another user.
   */
  canInspect: boolean
  /** The panel that the user has expanded to the full width. */
  expanded: WidthKey | null
}

/**
 * The tools that the account offers (`toolMenu`, null means all of them), and those that the user
 * has chosen to see (`workspaceMenu`, null until they have loaded).
 */
export interface AccountMenus {
  toolMenu: ToolMenu | null
  workspaceMenu: ToolMenu | null
}

export type WidthKey =
  | PanelId
  | 'code'
  | 'document_review_library_list'
  | 'document_review_library_detail'
