import type { ComponentType } from 'react'
import { lazySection } from '../../kit/ui/index.ts'
import { sessionStore } from '../../lib/storage.ts'
import type { TabKey } from './tabs.ts'

interface TabDefinition extends TabFacts {
  /** Dynamically imports the tab's component. */
  load: () => Promise<{ default: ComponentType<TabProps> }>
  /** Shape of the placeholders that are displayed while the tab loads. Defaults to rows. */
  shape?: 'cards'
}

/**
 * Gives access to a tab's unsaved changes in the browser's storage. `scope` identifies the user.
 */
export interface DraftStorage {
  exists: (scope: string) => boolean
  discard: (scope: string) => void
  /** Whether the unsaved changes are kept when the browser tab is closed. */
  isLasting?: boolean
}

/**
 * Gives access to a tab's unsaved changes in the browser's storage. The storage key is `keyPrefix`,
 * followed by the `scope` that identifies the user.
 */
export const createStoredDraftAccess = (keyPrefix: string, store = sessionStore): DraftStorage => ({
  exists: (scope) => store.read(keyPrefix + scope) !== null,
  discard: (scope) => store.remove(keyPrefix + scope),
})

interface TabFacts {
  key: TabKey
  /**
   * The tab's unsaved changes in the browser's storage. Closing the panel discards them after
   * asking the user, even if the tab hasn't been opened yet.
   */
  draft?: DraftStorage
  /** Returns false on devices that don't support the tab. */
  isSupported?: () => boolean
}

export interface TabProps {
  /**
   * Whether the tab is displayed. All tabs except "Home" and "Designs" stay mounted after the first
   * visit, and are only hidden.
   */
  isShown: boolean
}

export interface Tab extends TabFacts {
  Content: ComponentType<TabProps>
}

/**
 * Defines a tab of the Creatives panel: `export const images = defineTab({ key: 'Media', load })`.
 * It has to be the only export of the `tab.ts` in its folder. These files are found automatically.
 */
export const defineTab = ({ load, shape, ...facts }: TabDefinition): Tab => ({
  ...facts,
  Content: lazySection(load, { shape }),
})

/**
 * What a tab can be asked to show when it opens. Example:
 * `showTab('Templates', { category: 'social' })`.
 */
export interface TabTargets {
  /** Whether to show the archived designs. */
  Designs: { archived: boolean }
  Templates: { category: string }
  /** Id of the mockup to open. */
  Prototypes: { initialId: number }
}

export type TargetOfTab<Key extends TabKey> = Key extends keyof TabTargets
  ? TabTargets[Key]
  : undefined
