import { createUnsavedInput, type UnsavedInputFacts } from '../../kit/context/index.ts'
import {
  defineDialog,
  definePanel,
  type DialogName,
  type PanelDefinition,
} from '../../kit/panels/index.ts'
import { PANEL_IDS, type PanelId } from '../../lib/panels.ts'
import { createStorage } from '../../lib/storage.ts'
import { PANELS } from '../panels/registry.ts'
import { createAccount } from './account.ts'
import type { App } from './app.ts'
import { createDialogs } from './dialogs.ts'
import { createLayout } from './layout.ts'
import { createMenus } from './menus.ts'
import { createPanels } from './panels.ts'

const load = async () => ({ default: () => null })

/** Returns an empty panel with the names and the default target of the real one. */
export function createEmptyPanel(id: PanelId, options: object = {}) {
  const { names = {}, defaultTarget = {} } = PANELS.find((panel) => panel.id === id) ?? {}
  return definePanel({ id, load, names, defaultTarget, ...options } as PanelDefinition)
}

/**
 * Creates an app for unit tests, without a service. By default it has every panel, each of them
 * empty.
 */
export function createTestApp(
  registered = PANEL_IDS.map((id) => createEmptyPanel(id)),
  dialogs: readonly DialogName[] = ['bug_report', 'setup_wizard', 'creatives_notice'],
) {
  const storage = createStorage(() => undefined)
  const panels = createPanels(registered)
  const account = createAccount({})
  account.setState({ creativesAvailable: true })
  const app = {
    account,
    panels,
    menus: createMenus(storage),
    dialogs: createDialogs(dialogs.map((name) => defineDialog({ name, load }))),
    layout: createLayout(() => ({ width: 1400, height: 900, isTablet: false }), storage),
    chat: {
      getState: () => ({ splitView: null }),
      showSidePanel: () => {},
      closeSplitView: () => {},
    },
  } as unknown as App
  const open = () => PANEL_IDS.filter((id) => panels.getState()[id]?.isOpen)
  /** Adds unsaved input to a form of the panel. */
  const addUnsavedInput = (id: PanelId, facts: Partial<UnsavedInputFacts> = {}) => {
    const text = createUnsavedInput()
    text.update({ isDirty: () => true, ...facts })
    panels.getInputTracker(id)?.add(text)
    return text
  }
  return { app, panels, open, type: addUnsavedInput }
}
