import type { ComponentType } from 'react'
import { lazyPart } from '../../kit/ui/index.ts'
import { sessionStore } from '../../lib/storage.ts'
import type { TabKey } from './tabs.ts'

interface TabDefinition extends TabFacts {
  /** The tab's own chunk. */
  load: () => Promise<{ default: ComponentType<TabProps> }>
  /** What is outlined until then; rows, where it doesn't say. */
  shape?: 'cards'
}

/** What a browser keeps of unsaved work, for each user by their scope. */
export interface KeptDraft {
  exists: (scope: string) => boolean
  discard: (scope: string) => void
  /** It is still there after the browser's tab was closed. */
  isLasting?: boolean
}

/** A draft that is nothing but unsaved work: its key ends with the scope. */
export const draftAt = (key: string, store = sessionStore): KeptDraft => ({
  exists: (scope) => store.read(key + scope) !== null,
  discard: (scope) => store.remove(key + scope),
})

interface TabFacts {
  key: TabKey
  /** Its unsaved work. "×" asks about that and gives it up, also when nobody has opened the tab yet. */
  draft?: KeptDraft
  /** False on devices that can't have it. */
  offered?: () => boolean
}

export interface TabProps {
  /** Home and Designs are drawn while they show; every other tab stays from its first visit on. */
  isShown: boolean
}

export interface Tab extends TabFacts {
  Content: ComponentType<TabProps>
}

/**
 * Makes a tab of the studio: `export const images = defineTab({ key: 'Media', load })` in a `tab.ts`
 * of its folder, and nothing else there. It is found by itself.
 */
export const defineTab = ({ load, shape, ...facts }: TabDefinition): Tab => ({
  ...facts,
  Content: lazyPart(load, { shape }),
})

/** What one tab may ask of another: `show('Templates', { category: 'social' })`. */
export interface TabTargets {
  /** Those that are out of the way. */
  Designs: { archived: boolean }
  Templates: { category: string }
  /** The mockup to open. */
  Prototypes: { initialId: number }
}

export type TargetOfTab<Key extends TabKey> = Key extends keyof TabTargets
  ? TabTargets[Key]
  : undefined
