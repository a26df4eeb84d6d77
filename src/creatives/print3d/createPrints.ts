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
  /** Another prototype or version is about to take the place: what is typed now would go. */
  isOpening: boolean
  canUndo: boolean
  canRedo: boolean
  /** The picture that was last made to try a look. */
  concept: number | null
  /** What was taken out last, and of which revision. */
  exported: (ExportedModel & { revision: number }) | null
  /** The model that was ordered last, which the list of them may not have yet. */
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

/** The prototype that is open, what can be undone of it, and what was made of it since. */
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
  /** Another prototype is open now: nothing of the one before belongs to it. */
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
    /** Finished models that the open prototype has taken up, and messages that were passed on. */
    seen: new Set<string>(),
    showStage: (stage: Stage) => session.setState({ stage }),
    /** `name` joins what is typed without a pause into one step. */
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
    /** Lays an earlier version over the latest one, unsaved. */
    restore(data: Prototype) {
      editor.change(() => data)
      begin('Design')
    },
  }
}
