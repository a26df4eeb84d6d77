import { createClient } from '../../lib/http.ts'
import { record } from '../../lib/read.ts'
import { mergeTools, readToolMenu, type ToolChoices, type ToolMenu } from '../../lib/toolMenu.ts'

const request = createClient({ errors: ['error', 'message'], fallback: 'Could not save.' })

export const TOOLS = '/api/tool-menu'
export const WORKSPACE = '/api/tool-menu/workspace'

export const loadMenu = (address: string, fallback: string, signal?: AbortSignal) =>
  request(address, { signal, fallback, read: readToolMenu })

const readSaved = record({ menu: readToolMenu })

type Choice = { preferences: ToolChoices } | { use_recommended_defaults: true }

export async function saveMenu(address: string, choice: Choice): Promise<ToolMenu> {
  const { menu } = await request(address, {
    method: 'PUT',
    json: choice,
    read: readSaved,
    accept: (body) => body['menu'],
  })
  return menu
}

/**
 * Applies only the user's changes to the latest menu, because it may have been changed on another
 * device.
 */
export async function changeMenu(address: string, chosen: ToolChoices, before: ToolChoices) {
  const { effective } = await request(address, {
    read: readToolMenu,
    accept: (body) => body['effective'],
  })
  // Hidden tools can be missing in the response.
  const added = Object.fromEntries(Object.entries(chosen).filter(([key]) => !(key in before)))
  return saveMenu(address, { preferences: mergeTools({ ...added, ...effective }, chosen, before) })
}

/** Some menus can be viewed but not changed. */
export const canSaveMenu = (menu: ToolMenu | null | undefined) =>
  Boolean(menu?.can_manage && menu.storage_ready)
