import { createStore } from 'zustand/vanilla'
import { createLatest } from '../../../lib/latest.ts'
import type { CreativeDesign, CreativeDocument } from '../../document/records.ts'
import { sameJsonContent } from '../../document/sameJsonContent.ts'
import type { SectionName } from '../defineSection.ts'

/** The design as the service has it. A draft that was found again may know only its number. */
export type SavedDesign = Pick<CreativeDesign, 'id' | 'revision'> & Partial<CreativeDesign>

export interface OpenDesign {
  /** As it is edited; null while the list of designs is shown. */
  document: CreativeDocument | null
  /** Null for a design that isn't saved yet. */
  saved: SavedDesign | null
  /** The page on view; 0 is the document itself. */
  page: number
  section: SectionName
  /** The document says something else than the saved one. */
  dirty: boolean
}

export type DesignSession = ReturnType<typeof createDesignSession>

/** The open design. What can be done with it are plain functions around this store. */
export function createDesignSession() {
  const store = createStore<OpenDesign>(() => NOTHING)
  const set = (facts: Partial<OpenDesign>) => {
    const next = { ...store.getState(), ...facts }
    store.setState({ ...next, dirty: isDirty(next) })
  }
  return {
    getState: store.getState,
    getInitialState: store.getInitialState,
    subscribe: store.subscribe,
    /** Whatever loads or saves takes a ticket: the answer counts only while that is the newest. */
    latest: createLatest(),

    /** Opens a design in the place of the one before. Without `saved` it is a new one. */
    take({ saved = null, document = saved?.document ?? null, section, page = 0 }: Taken) {
      set({ saved, document, section: section ?? 'Design', page })
    },
    change(document: CreativeDocument) {
      if (store.getState().document) set({ document })
    },
    goTo: (page: number) => set({ page }),
    showSection: (section: SectionName) => set({ section }),
    /** Leads back to the list of designs. */
    letGo: () => set(NOTHING),
  }
}

interface Taken {
  saved?: SavedDesign | null
  /** As it is edited, where that isn't what is saved. */
  document?: CreativeDocument | null
  section?: SectionName | undefined
  page?: number
}

const NOTHING: OpenDesign = {
  document: null,
  saved: null,
  page: 0,
  section: 'Design',
  dirty: false,
}

const isDirty = ({ document, saved }: OpenDesign): boolean =>
  document !== null && !(saved?.document && sameJsonContent(document, saved.document))
