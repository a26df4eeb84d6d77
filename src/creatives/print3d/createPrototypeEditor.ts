import { createStore } from 'zustand/vanilla'
import { createCreativeItemEditor } from '../items/createCreativeItemEditor.ts'
import { createRequestIdStore } from '../requestIds.ts'
import { SHAPE_FIELDS, normalizeCadDocument, type Prototype } from './prototype.ts'
import { createPrototypeHistory } from './prototypeHistory.ts'
import type { CadJob, ExportedModel } from './requests.ts'

/** The labels of the tabs, by stage. The assistant gets the stage and not the label. */
export const STAGES = {
  Design: 'Design',
  'References & mockups': 'References & mockups',
  'Create STL': 'Create model',
  'Printer preferences': 'Printer preferences',
  Versions: 'Versions',
} as const

export type Stage = keyof typeof STAGES

export interface PrototypeSession {
  stage: Stage
  /** Whether another prototype or version is loading. Changes made until then would be lost. */
  isOpening: boolean
  canUndo: boolean
  canRedo: boolean
  /** The latest picture that was generated to show what the object could look like. */
  conceptFileId: number | null
  /**
   * The latest exported file of the model, with the revision of the prototype that it was made
   * from.
   */
  latestExport: (ExportedModel & { revision: number }) | null
  /**
   * The latest request to create a 3D model, which may not be in the loaded list of requests yet.
   */
  requestedJob: CadJob | null
}

const INITIAL_SESSION: PrototypeSession = {
  stage: 'Design',
  isOpening: false,
  canUndo: false,
  canRedo: false,
  conceptFileId: null,
  latestExport: null,
  requestedJob: null,
}

export type PrototypeEditor = ReturnType<typeof createPrototypeEditor>

/**
 * Creates the editor for 3D prototypes. It holds the open prototype, its undo history and
 * everything that was generated from it since it was opened.
 */
export function createPrototypeEditor(scope: string) {
  const session = createStore(() => INITIAL_SESSION)
  const undoHistory = createPrototypeHistory(({ canUndo, canRedo }) => {
    const current = session.getState()
    if (current.canUndo !== canUndo || current.canRedo !== canRedo)
      session.setState({ canUndo, canRedo })
  })
  const itemEditor = createCreativeItemEditor<Prototype>({
    kind: 'cad',
    scope,
    read: normalizeCadDocument,
    fieldsSavedTogether: [SHAPE_FIELDS],
    unreadableMessage: 'This prototype could not be opened. Please try again.',
    unsavedMessage: 'No saved prototype was verified. Reload before retrying.',
    // Apply changes by other users to the undo steps as well. Otherwise, undo would revert them.
    onSavedChange: (applySavedChange) => undoHistory.updateSteps(applySavedChange),
  })
  const getDraft = () => itemEditor.store.getState().draft

  /**
   * Resets everything that belongs to the previously opened prototype, such as its undo history.
   */
  function resetEditorSession(stage = session.getState().stage) {
    session.setState({ ...INITIAL_SESSION, stage })
    undoHistory.clear()
  }

  async function open(id: number) {
    session.setState({ isOpening: true })
    try {
      if (await itemEditor.open(id)) resetEditorSession()
    } finally {
      session.setState({ isOpening: false })
    }
  }

  function start(prototype: Prototype, stage: Stage = 'Design') {
    itemEditor.start(prototype)
    resetEditorSession(stage)
  }

  /** Restores unsaved changes from before a reload. Returns whether there were any. */
  function recover(): boolean {
    const hasDraft = itemEditor.recover()
    if (hasDraft) resetEditorSession()
    return hasDraft
  }

  function close() {
    itemEditor.close()
    resetEditorSession()
  }

  /**
   * Changes the open prototype. Consecutive changes with the same `undoStep` are undone together.
   */
  function change(
    update: (prototype: Prototype) => Prototype,
    { undoStep }: { undoStep?: string } = {},
  ) {
    const previousDraft = getDraft()
    itemEditor.change(update)
    const draft = getDraft()
    if (previousDraft && draft) undoHistory.addStep(previousDraft, draft, undoStep)
  }

  function undoOrRedo(action: 'undo' | 'redo') {
    const draft = getDraft()
    if (!draft) return
    const restoredDraft = undoHistory[action](draft)
    itemEditor.change(() => restoredDraft)
  }

  /**
   * Replaces the content of the open prototype with an earlier version. The user still has to save
   * it, which creates a new version. Only call this while all other actions are blocked, so that no
   * other prototype can be opened until the request has ended.
   */
  async function restoreVersion(id: number, data: Prototype) {
    // Load the latest version first. A save only writes what differs from the loaded version, so it
    // would otherwise keep parts of newer versions that others have saved.
    await open(id)
    // Don't add an undo step, because it would lead back to the version that was just loaded.
    itemEditor.change(() => data)
    session.setState({ stage: 'Design' })
  }

  return {
    /**
     * Holds the draft, and saves and refreshes the prototype. To open, change or close it, use the
     * functions below, which also update the undo history.
     */
    itemEditor: itemEditor as Pick<
      typeof itemEditor,
      'store' | 'save' | 'refresh' | 'createSameItemCheck'
    >,
    session,
    requestIds: createRequestIdStore(scope),
    /**
     * The jobs whose finished 3D model `use3dModelJobs` has loaded, and the messages about jobs that
     * it has passed to the chat. They are stored here, because that hook unmounts when the user
     * leaves the prototype or the tab, but must not do either twice.
     */
    loadedModelJobIds: new Set<number>(),
    deliveredMessageIds: new Set<number>(),

    open,
    start,
    recover,
    close,
    showStage: (stage: Stage) => session.setState({ stage }),
    change,
    undo: () => undoOrRedo('undo'),
    redo: () => undoOrRedo('redo'),
    restoreVersion,
  }
}
