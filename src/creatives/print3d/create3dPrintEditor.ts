import { createStore } from 'zustand/vanilla'
import { addUndoStep, redo, startHistory, undo, type UndoHistory } from '../../kit/data/history.ts'
import { createCreativeItemEditor } from '../items/createCreativeItemEditor.ts'
import { createRequestIdStore } from '../requestIds.ts'
import { SHAPE_FIELDS, newCadDocument, normalizeCadDocument, type Prototype } from './prototype.ts'
import type { CadJob, ExportedModel } from './requests.ts'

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
  let undoHistory = startHistory(newCadDocument())
  const editor = createCreativeItemEditor<Prototype>({
    kind: 'cad',
    scope,
    read: normalizeCadDocument,
    groups: [SHAPE_FIELDS],
    unreadableMessage: 'This prototype could not be opened. Please try again.',
    unsavedMessage: 'No saved prototype was verified. Reload before retrying.',
    onSavedChange: (rebase) =>
      setUndoHistory({
        ...undoHistory,
        value: getPrototypeDraft() ?? undoHistory.value,
        past: undoHistory.past.map(rebase),
        future: undoHistory.future.map(rebase),
      }),
  })
  const getPrototypeDraft = () => editor.store.getState().draft

  function setUndoHistory(newHistory: UndoHistory<Prototype>) {
    undoHistory = newHistory
    const canUndo = newHistory.past.length > 0
    const canRedo = newHistory.future.length > 0
    const now = session.getState()
    if (now.canUndo !== canUndo || now.canRedo !== canRedo) session.setState({ canUndo, canRedo })
  }
  /**
   * Resets everything that belongs to the previously opened prototype, such as its undo history.
   */
  function resetEditorSession(stage = session.getState().stage) {
    session.setState({ ...EMPTY, stage })
    undoHistory = startHistory(getPrototypeDraft() ?? newCadDocument())
  }
  function applyUndoHistory(updatedHistory: UndoHistory<Prototype>) {
    setUndoHistory(updatedHistory)
    editor.change(() => updatedHistory.value)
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
    ids: createRequestIdStore(scope),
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
      const before = getPrototypeDraft()
      if (!before) return
      editor.change(update)
      setUndoHistory(
        addUndoStep({ ...undoHistory, value: getPrototypeDraft() ?? before }, before, undoStep),
      )
    },
    undo: () => applyUndoHistory(undo(undoHistory)),
    redo: () => applyUndoHistory(redo(undoHistory)),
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
