import { createUnsavedInput, type UnsavedInputFacts } from '../../kit/context/index.ts'
import {
  defineDialog,
  definePanel,
  type DialogName,
  type PanelDefinition,
} from '../../kit/panels/index.ts'
import { PANEL_IDS, type PanelId } from '../../lib/panels.ts'
import { createStorageWithMemoryFallback } from '../../lib/storage.ts'
import { PANELS } from '../panels/registry.ts'
import { createAccountStore } from './account.ts'
import type { App } from './app.ts'
import { createDialogsStore } from './dialogs.ts'
import { createLayoutStore } from './layout.ts'
import { createMenusStore } from './menus.ts'
import { createPanelsStore } from './panels.ts'

const loadEmptyPanel = async () => ({ default: () => null })

/** Returns an empty panel with the names and the default target of the real one. */
export function createEmptyPanel(id: PanelId, options: object = {}) {
  const { names = {}, defaultTarget = {} } = PANELS.find((panel) => panel.id === id) ?? {}
  return definePanel({
    id,
    load: loadEmptyPanel,
    names,
    defaultTarget,
    ...options,
  } as PanelDefinition)
}

/**
 * Creates an app for unit tests, without a service. By default it has every panel, each of them
 * empty.
 */
export function createTestApp(
  registeredPanels = PANEL_IDS.map((id) => createEmptyPanel(id)),
  dialogs: readonly DialogName[] = ['bug_report', 'setup_wizard', 'creatives_notice'],
) {
  const storage = createStorageWithMemoryFallback(() => undefined)
  const panels = createPanelsStore(registeredPanels)
  const account = createAccountStore({})
  account.setState({ creativesAvailable: true })
  const app = {
    account,
    panels,
    menus: createMenusStore(storage),
    dialogs: createDialogsStore(
      dialogs.map((name) => defineDialog({ name, load: loadEmptyPanel })),
    ),
    layout: createLayoutStore(() => ({ width: 1400, height: 900, isTablet: false }), storage),
    chat: {
      getState: () => ({ splitView: null }),
      showSidePanel: () => {},
      closeSplitView: () => {},
    },
  } as unknown as App
  const getOpenPanels = () => PANEL_IDS.filter((id) => panels.getState()[id]?.isOpen)
  /** Adds unsaved input to a form of the panel. */
  const addUnsavedInput = (id: PanelId, facts: Partial<UnsavedInputFacts> = {}) => {
    const text = createUnsavedInput()
    text.update({ isDirty: () => true, ...facts })
    panels.getInputTracker(id)?.add(text)
    return text
  }
  return { app, panels, open: getOpenPanels, type: addUnsavedInput }
}
