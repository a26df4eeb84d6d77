import { hasAdapterWithUnsavedEdits, type Adapter } from './adapters.ts'
import { connectOpenPanel, type DisplayedPanel, type WorkspaceNotices } from './connectOpenPanel.ts'

/**
 * Connects one panel to the assistant, and reloads its data when resources change, such as the
 * user's tasks.
 *
 * Each component of the panel can register an adapter for this. The adapter contains what the
 * component displays (`facts`), the resources that it depends on (`resources`), and a function that
 * reloads it (`refresh`).
 */
export interface Workspace {
  /**
   * Adds or replaces the adapter of a component and moves it to the end, because adapters are
   * ordered by their latest render.
   */
  setAdapter(owner: object, adapter: Adapter): void
  removeAdapter(owner: object): void
  /** Whether any input is unsaved or being saved. Until that ends, the panel isn't refreshed. */
  hasEdits(): boolean
  /**
   * Call this when the panel starts a save, and the returned function when the save ends. Resources
   * that change in between count as the panel's own changes, so no notice about new data appears.
   */
  beginSave(): () => void
  /**
   * Call this when data of these resources has loaded successfully. If an earlier reload of them
   * had failed, the notice about it is hidden.
   */
  markLoaded(resources: readonly string[]): void
  /**
   * Reports the panel to the assistant and keeps its data current until the returned function is
   * called.
   */
  open(panel: DisplayedPanel): () => void
}

export function createPanelWorkspace(): Workspace {
  const adapters = new Map<object, Adapter>()
  const getAdapters = () => [...adapters.values()]
  let pendingSaveCount = 0
  /**
   * Resources that couldn't be loaded. They are kept while the panel is closed, because the notice
   * about them stays, too.
   */
  let failedResources: readonly string[] = []
  /** Stays set when the panel is closed, because its notices can still change. */
  let showNoticesInPanel: DisplayedPanel['showNotices'] | null = null
  /** Null while the panel is closed. */
  let onAdapterChange: (() => void) | null = null

  /** Displays or hides notices, and remembers which resources couldn't be loaded. */
  const showNotices = (notices: Partial<WorkspaceNotices>) => {
    failedResources = notices.failed ?? failedResources
    showNoticesInPanel?.(notices)
  }

  return {
    setAdapter(owner, adapter) {
      adapters.delete(owner)
      adapters.set(owner, adapter)
      onAdapterChange?.()
    },
    removeAdapter(owner) {
      adapters.delete(owner)
      onAdapterChange?.()
    },
    hasEdits: () => hasAdapterWithUnsavedEdits(getAdapters()),
    beginSave() {
      pendingSaveCount++
      return () => {
        pendingSaveCount--
      }
    },
    markLoaded(resources) {
      const stillFailed = failedResources.filter((resource) => !resources.includes(resource))
      if (stillFailed.length < failedResources.length) showNotices({ failed: stillFailed })
    },
    open(panel) {
      showNoticesInPanel = panel.showNotices
      const isSaving = () => pendingSaveCount > 0
      const getFailedResources = () => failedResources
      const [handleAdapterChange, disconnect] = connectOpenPanel(
        { ...panel, showNotices },
        getAdapters,
        isSaving,
        getFailedResources,
      )
      onAdapterChange = handleAdapterChange
      return () => {
        onAdapterChange = null
        disconnect()
      }
    },
  }
}
