import { session } from '../../lib/session.ts'
import { localStore } from '../../lib/storage.ts'
import { measureScreen } from '../layout/panelWidths.ts'
import { PANELS } from '../panels/registry.ts'
import { createAccount, type Account } from './account.ts'
import { createLayout, type Layout } from './layout.ts'
import { createMenus, type Menus } from './menus.ts'
import { createPanels, type Panels } from './panels.ts'
import { createPlaceholderChat } from './placeholderChat.ts'

/** What the page shares. Operations on several of these are functions that take the app first. */
export interface App {
  account: Account
  chat: ReturnType<typeof createPlaceholderChat>
  panels: Panels
  menus: Menus
  layout: Layout
}

export function createApp(): App {
  return {
    account: createAccount(session()),
    chat: createPlaceholderChat(),
    panels: createPanels(PANELS),
    menus: createMenus(localStore),
    layout: createLayout(() => measureScreen(window), localStore),
  }
}
