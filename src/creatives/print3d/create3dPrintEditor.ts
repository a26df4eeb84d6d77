import { createStore, type StoreApi } from 'zustand/vanilla'
import { addUndoStep, redo, startHistory, undo, type UndoHistory } from '../../kit/data/history.ts'
import { createCreativeItemEditor } from '../items/createCreativeItemEditor.ts'
import { createRequestIdStore } from '../requestIds.ts'
import { SHAPE_FIELDS, newCadDocument, normalizeCadDocument, type Prototype } from './prototype.ts'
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

export interface PrintSession {
  stage: Stage
  /** Whether another prototype or version is loading. Changes made until then would be lost. */
  isOpening: boolean
  canUndo: boolean
  canRedo: boolean
  /** File ID of the latest picture that was generated to show what the object could look like. */
  concept: number | null
  /**
   * The latest exported file of the model, with the revision of the prototype that it was made
   * from.
   */
  exported: (ExportedModel & { revision: number }) | null
  /**
   * The latest request to create a 3D model, which may not be in the loaded list of requests yet.
   */
  requestedJob: CadJob | null
}

const EMPTY: PrintSession = {
  stage: 'Design',
  isOpening: false,
  canUndo: false,
  canRedo: false,
  concept: null,
  exported: null,
  requestedJob: null,
}

export type PrintEditor = ReturnType<typeof create3dPrintEditor>

/**
 * Creates the editor for 3D prototypes. It holds the open prototype, its undo history and
 * everything that was generated from it since it was opened.
 */
export function create3dPrintEditor(scope: string) {
  const session = createStore(() => EMPTY)
  const editor = createCreativeItemEditor<Prototype>({
    kind: 'cad',
    scope,
    read: normalizeCadDocument,
    groups: [SHAPE_FIELDS],
    unreadableMessage: 'This prototype could not be opened. Please try again.',
    unsavedMessage: 'No saved prototype was verified. Reload before retrying.',
    // Apply changes by other users to the undo steps as well. Otherwise, undo would revert them.
    onSavedChange: (rebase) => undoHistory.updateSteps(rebase),
  })
  const getDraft = () => editor.store.getState().draft
  const undoHistory = createPrototypeHistory(getDraft, session)

  /**
   * Resets everything that belongs to the previously opened prototype, such as its undo history.
   */
  function resetEditorSession(stage = session.getState().stage) {
    session.setState({ ...EMPTY, stage })
    undoHistory.reset()
  }

  async function openPrototype(id: number) {
    session.setState({ isOpening: true })
    try {
      if (await editor.open(id)) resetEditorSession()
    } finally {
      session.setState({ isOpening: false })
    }
  }

  return {
    editor,
    session,
    requestIds: createRequestIdStore(scope),
    /**
     * Keys of finished 3D models that were already loaded, and of messages about them that were
     * already passed to the chat. Prevents doing either twice.
     */
    deliveredKeys: new Set<string>(),
    showStage: (stage: Stage) => session.setState({ stage }),
    /**
     * Changes the open prototype. Consecutive changes with the same `undoStep` are undone together.
     */
    change(update: (prototype: Prototype) => Prototype, undoStep?: string) {
      const previousDraft = getDraft()
      if (!previousDraft) return
      editor.change(update)
      undoHistory.addStep(previousDraft, undoStep)
    },
    undo: () => editor.change(undoHistory.undo),
    redo: () => editor.change(undoHistory.redo),
    open: openPrototype,
    start(prototype: Prototype, stage: Stage = 'Design') {
      editor.start(prototype)
      resetEditorSession(stage)
    },
    recover() {
      const hasDraft = editor.recover()
      if (hasDraft) resetEditorSession()
      return hasDraft
    },
    close() {
      editor.close()
      resetEditorSession()
    },
    /**
     * Replaces the content of the open prototype with an earlier version. The user still has to
     * save it, which creates a new version.
     */
    async restoreVersion(id: number, data: Prototype) {
      // Load the latest version first. A save only writes what differs from the loaded version, so
      // it would otherwise keep parts of newer versions that others have saved.
      await openPrototype(id)
      editor.change(() => data)
      resetEditorSession('Design')
    },
  }
}

/**
 * Creates the undo history of the open prototype. It only keeps the other states of the prototype:
 * the current one is always read from the editor, because a save can change it, too.
 */
function createPrototypeHistory(getDraft: () => Prototype | null, session: StoreApi<PrintSession>) {
  let history = startHistory(newCadDocument())
  const getHistoryOfDraft = () => ({ ...history, value: getDraft() ?? history.value })

  function setHistory(newHistory: UndoHistory<Prototype>) {
    history = newHistory
    const canUndo = history.past.length > 0
    const canRedo = history.future.length > 0
    const current = session.getState()
    if (current.canUndo !== canUndo || current.canRedo !== canRedo)
      session.setState({ canUndo, canRedo })
    return history.value
  }

  return {
    reset: () => setHistory(startHistory(getDraft() ?? newCadDocument())),
    /** Adds the step from the previous draft to the current one. */
    addStep: (previousDraft: Prototype, name?: string) =>
      setHistory(addUndoStep(getHistoryOfDraft(), previousDraft, name)),
    updateSteps: (update: (step: Prototype) => Prototype) =>
      setHistory({
        ...history,
        past: history.past.map(update),
        future: history.future.map(update),
      }),
    /** Removes the last step, and returns the prototype as it was before. */
    undo: () => setHistory(undo(getHistoryOfDraft())),
    redo: () => setHistory(redo(getHistoryOfDraft())),
  }
}
