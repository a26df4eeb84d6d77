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

/** Another device may have changed the menu since: only what was chosen here goes over it. */
export async function changeMenu(address: string, chosen: ToolChoices, before: ToolChoices) {
  const { effective } = await request(address, {
    read: readToolMenu,
    accept: (body) => body['effective'],
  })
  // What is hidden may be missing there.
  const added = Object.fromEntries(Object.entries(chosen).filter(([key]) => !(key in before)))
  return saveMenu(address, { preferences: mergeTools({ ...added, ...effective }, chosen, before) })
}

/** A menu that may be shown, but not changed. */
export const canSaveMenu = (menu: ToolMenu | null | undefined) =>
  Boolean(menu?.can_manage && menu.storage_ready)
