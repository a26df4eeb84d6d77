import { createStore } from 'zustand/vanilla'
import { STORAGE_KEYS, type KeyValueStorage } from '../../lib/storage.ts'

/**
 * Whether each section of the menus is expanded before the user has expanded or collapsed any of
 * them.
 */
const EXPANDED_AT_FIRST = {
  'left-archive': true,
  'left-folders': false,
  'left-projects': false,
  'right-settings': false,
  'right-tools': false,
  'right-management': false,
  'right-sales': false,
  'right-finance-commerce': false,
  'right-automation': false,
  'right-admin': false,
  'right-account-owner': false,
  'right-help': false,
}

/** Menu sections that are expanded if the user's stored choices don't include them. */
const EXPANDED_IF_NOT_STORED: readonly SectionId[] = ['left-archive', 'left-projects']

export type SectionId = keyof typeof EXPANDED_AT_FIRST | 'right-integrations'

export type MenuName = 'conversations' | 'tools'

interface MenusState {
  /** Only one menu can be open at a time. */
  open: MenuName | null
  sections: Readonly<Partial<Record<SectionId, boolean>>>
}

export type Menus = ReturnType<typeof createMenusStore>

export function createMenusStore(storage: KeyValueStorage) {
  const store = createStore<MenusState>(() => ({
    open: null,
    sections: storage.readJson(STORAGE_KEYS.menuSections, isSectionMap) ?? EXPANDED_AT_FIRST,
  }))

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    toggle: (menu: MenuName) =>
      store.setState(({ open }) => ({ open: open === menu ? null : menu })),
    close: () => store.setState({ open: null }),
    /** Opens a menu and expands one of its sections. The user's stored choice doesn't change. */
    reveal: (menu: MenuName, id: SectionId) =>
      store.setState(({ sections }) => ({ open: menu, sections: { ...sections, [id]: true } })),

    toggleSection(id: SectionId) {
      const expanded = !isExpanded(store.getState(), id)
      store.setState(({ sections }) => ({ sections: { ...sections, [id]: expanded } }))
      storage.writeJson(STORAGE_KEYS.menuSections, store.getState().sections)
    },
  }
}

export const isExpanded = ({ sections }: MenusState, id: SectionId): boolean =>
  sections[id] ?? EXPANDED_IF_NOT_STORED.includes(id)

const isSectionMap = (value: unknown): value is MenusState['sections'] =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
