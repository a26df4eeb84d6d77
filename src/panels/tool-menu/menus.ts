import { createHttpClient } from '../../lib/http.ts'
import { object } from '../../lib/read.ts'
import {
  mergeToolChanges,
  readToolMenu,
  type ToolChoices,
  type ToolMenu,
} from '../../lib/toolMenu.ts'

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Could not save.',
})

export const TOOLS_ENDPOINT = '/api/tool-menu'
export const WORKSPACE_ENDPOINT = '/api/tool-menu/workspace'

export const loadToolMenu = (
  endpoint: string,
  fallbackErrorMessage: string,
  signal?: AbortSignal,
) => request(endpoint, { signal, fallbackMessage: fallbackErrorMessage, read: readToolMenu })

const readSaved = object({ menu: readToolMenu })

type MenuChange = { preferences: ToolChoices } | { use_recommended_defaults: true }

export async function saveToolMenu(endpoint: string, change: MenuChange): Promise<ToolMenu> {
  const { menu } = await request(endpoint, {
    method: 'PUT',
    json: change,
    read: readSaved,
    isSuccess: (body) => body['menu'],
  })
  return menu
}

/**
 * Saves the user's changes to a tool menu. They are applied to its latest version, because it may
 * have been changed on another device.
 */
export async function changeToolMenuChoices(
  endpoint: string,
  chosen: ToolChoices,
  previousChoices: ToolChoices,
) {
  const { effective: latestChoices } = await request(endpoint, {
    read: readToolMenu,
    isSuccess: (body) => body['effective'],
  })
  // The service may leave out tools that are turned off. If the user has just turned one on, it was
  // missing before, and is still missing in the latest menu. Add it, because `mergeToolChanges`
  // ignores changes to missing tools.
  const choicesForMissingTools = Object.fromEntries(
    Object.entries(chosen).filter(([tool]) => !(tool in previousChoices)),
  )
  const allLatestChoices = { ...choicesForMissingTools, ...latestChoices }
  return saveToolMenu(endpoint, {
    preferences: mergeToolChanges(allLatestChoices, chosen, previousChoices),
  })
}

/** Whether the user can change a menu. Some menus can only be viewed. */
export const canSaveToolMenu = (menu: ToolMenu | null | undefined) =>
  Boolean(menu?.can_manage && menu.storage_ready)
