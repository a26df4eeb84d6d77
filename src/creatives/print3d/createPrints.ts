import { createStore } from 'zustand/vanilla'
import { addStep, redo, startHistory, undo, type UndoHistory } from '../../kit/data/history.ts'
import { createItemEditor } from '../items/createItemEditor.ts'
import { createRequestIds } from '../requestIds.ts'
import { FORM_FIELDS, newCadDocument, normalizeCadDocument, type Prototype } from './prototype.ts'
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
  /** Another prototype or version is loading. Changes made now would be lost. */
  isOpening: boolean
  canUndo: boolean
  canRedo: boolean
  /** File id of the latest concept image. */
  concept: number | null
  /** The latest export, with the revision that it was made from. */
  exported: (ExportedModel & { revision: number }) | null
  /** The latest model request, which may not be in the loaded list yet. */
  ordered: CadJob | null
}

const EMPTY: PrintSession = {
  stage: 'Design',
  isOpening: false,
  canUndo: false,
  canRedo: false,
  concept: null,
  exported: null,
  ordered: null,
}

export type Prints = ReturnType<typeof createPrints>

/**
 * The open prototype, with its undo history and everything that was generated from it since it was
 * opened.
 */
export function createPrints(scope: string) {
  const session = createStore(() => EMPTY)
  let steps = startHistory(newCadDocument())
  const editor = createItemEditor<Prototype>({
    kind: 'cad',
    scope,
    read: normalizeCadDocument,
    groups: [FORM_FIELDS],
    unreadableMessage: 'This prototype could not be opened. Please try again.',
    unsavedMessage: 'No saved prototype was verified. Reload before retrying.',
    onNewer: (rebase) =>
      setSteps({
        ...steps,
        value: draft() ?? steps.value,
        past: steps.past.map(rebase),
        future: steps.future.map(rebase),
      }),
  })
  const draft = () => editor.store.getState().draft

  function setSteps(next: UndoHistory<Prototype>) {
    steps = next
    const canUndo = next.past.length > 0
    const canRedo = next.future.length > 0
    const now = session.getState()
    if (now.canUndo !== canUndo || now.canRedo !== canRedo) session.setState({ canUndo, canRedo })
  }
  /** Resets everything that belongs to the previous prototype. */
  function begin(stage = session.getState().stage) {
    session.setState({ ...EMPTY, stage })
    steps = startHistory(draft() ?? newCadDocument())
  }
  function restoreSteps(next: UndoHistory<Prototype>) {
    setSteps(next)
    editor.change(() => next.value)
  }

  return {
    editor,
    session,
    ids: createRequestIds(scope),
    /**
     * Finished models that are already in the open prototype, and messages that were already
     * delivered.
     */
    seen: new Set<string>(),
    showStage: (stage: Stage) => session.setState({ stage }),
    /** Consecutive changes with the same `name` are combined into one undo step. */
    change(update: (prototype: Prototype) => Prototype, name?: string) {
      const before = draft()
      if (!before) return
      editor.change(update)
      setSteps(addStep({ ...steps, value: draft() ?? before }, before, name))
    },
    undo: () => restoreSteps(undo(steps)),
    redo: () => restoreSteps(redo(steps)),
    async open(id: number) {
      session.setState({ isOpening: true })
      try {
        if (await editor.open(id)) begin()
      } finally {
        session.setState({ isOpening: false })
      }
    },
    start(prototype: Prototype, stage: Stage = 'Design') {
      editor.start(prototype)
      begin(stage)
    },
    recover() {
      const hasDraft = editor.recover()
      if (hasDraft) begin()
      return hasDraft
    },
    close() {
      editor.close()
      begin()
    },
    /** Loads an earlier version as an unsaved draft on top of the latest one. */
    restore(data: Prototype) {
      editor.change(() => data)
      begin('Design')
    },
  }
}
