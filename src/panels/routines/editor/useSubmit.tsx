/*
 * Decides what a press of the editor's main button leads to: a save, a review of the steps, or a
 * preview of a document comparison. `submit` validates the form and picks the branch, and the
 * dialogs then continue with `save` or `create`. Saving, previewing and creating run inside
 * `edited.whileSaving`, and a press that finds `saving` set goes to `saveNext` instead. These
 * functions read `edited.getState()` when they run, because the form can change while they wait.
 */
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { useFirstError, type Unsaved, useStore } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import {
  complaintAboutDocuments,
  conformanceProgressText,
  conformanceRequest,
  previewComparison,
  readBuild,
  startConformanceRoutine,
  type ConformanceBuild,
  type ConformanceRequest,
  type ReviewPlan,
} from './comparison/conformance.ts'
import { ReviewPlanDialog } from './comparison/ReviewPlanDialog.tsx'
import type { EditedRoutine } from './createEditedRoutine.ts'
import type { RoutineEditForm } from './form.ts'
import { needsReview } from './drift/drift.ts'
import { PlanDriftDialog } from './drift/PlanDriftDialog.tsx'
import { MANY_STEPS } from './save.ts'

interface SubmitOptions {
  edited: EditedRoutine
  personaName: string
  /** Knows what is typed there. */
  send: Unsaved['save']
  onSaved: (isCreated: boolean) => void
}

/**
 * A save that hasn't ended. `sent` is the very form object that was submitted, so that `saveNext`
 * can compare it by identity. `end` resolves with whether the save succeeded.
 */
interface Save {
  sent: RoutineEditForm
  end: Promise<boolean>
}

interface Preview {
  request: ConformanceRequest
  plan: ReviewPlan
}

/** What the editor's first button does: it saves, or asks what has to be settled before. */
export function useSubmit({ edited, personaName, send, onSaved }: SubmitOptions) {
  /** What is looked at before it is saved, as it was at the press. */
  const [reviewed, setReviewed] = useState<{ of: EditedRoutine; form: RoutineEditForm } | null>(
    null,
  )
  // Not null only while `compare` waits for the plan, which is what `isPreviewing` reports.
  const [build, setBuild] = useState<ConformanceBuild | null>(null)
  const [preview, setPreview] = useState<Preview | null>(null)
  const id = useStore(edited, (state) => state.id)
  const saving = useStore(edited, (state) => state.saving)
  const error = useStore(edited, (state) => state.error)
  const firstError = useFirstError(() => {})
  /** What is on its way. */
  const [saves] = useState(() => new Map<EditedRoutine, Save>())
  // Aborts the preview request on unmount. An aborted controller can't be used again, so the
  // effect creates a new one on each mount.
  const open = useRef(new AbortController())
  useEffect(() => {
    const controller = new AbortController()
    open.current = controller
    return () => controller.abort()
  }, [])

  async function save() {
    if (edited.getState().isBehind && !(await edited.whileSaving(edited.reloadApplied))) return
    // Read after the reload above, which can change the form. `before` is the id from before the
    // save: null means that this save creates the routine.
    const { id: before, form: sent } = edited.getState()
    const count = sent.steps.length
    const isLarge = sent.shape === 'multi' && !sent.is_conformance_recipe && count > MANY_STEPS
    if (
      isLarge &&
      !confirmAction(`This proposal has ${count} steps. Confirm you want a routine this large.`)
    )
      return
    const end = edited.whileSaving(() => send(edited.save, sent))
    saves.set(edited, { sent, end })
    const isSaved = await end
    saves.delete(edited)
    if (isSaved) onSaved(before === null)
  }

  /** Whoever has typed on and presses again means that, too; the same once more is a double click. */
  async function saveNext(typed: RoutineEditForm) {
    // Without an entry, something other than `save` is running, and the press is ignored.
    const current = saves.get(edited)
    if (!current || typed === current.sent) return
    const work = async () => {
      if ((await current.end) && edited.isDirty()) await submit()
      // Why has been told, or asked.
      if (edited.isDirty()) throw new RequestError('Not everything was saved.', 'aborted')
    }
    // The error thrown by `work` is meant for `send`, so it ends here.
    await send(work, typed).catch(() => {})
  }

  async function compare() {
    const complaint = complaintAboutDocuments(edited.getState().form.compare_docs)
    if (complaint) return edited.showErrors(complaint, { compare_docs: complaint })
    // Kept with the plan, so that `create` starts what the user was shown, whatever the form
    // contains by then.
    const request = conformanceRequest(edited.getState().form)
    // Sets a first progress state at once, before `previewComparison` reports its own.
    setBuild(readBuild({ state: 'queued' }))
    await edited.whileSaving(async () => {
      const plan = await previewComparison(request, setBuild, open.current.signal)
      setPreview({ request, plan })
    })
    setBuild(null)
    return undefined
  }

  async function create({ request }: Preview) {
    const isCreated = await edited.whileSaving(async () => {
      await send(() => startConformanceRoutine(request), edited.getState().form)
      // Reached only if the start succeeded. After a failure, the edits stay and the dialog
      // remains open with `error`.
      edited.discard()
    })
    if (!isCreated) return
    setPreview(null)
    onSaved(true)
  }

  async function submit(): Promise<void> {
    const { id: known, form: typed, saved, reviewedTask, ...state } = edited.getState()
    if (state.saving) return saveNext(typed)
    if (state.uploads.length > 0 || state.isSpeaking) return
    edited.clearError()
    firstError.pressed()
    if (firstError.showUnfinished()) return undefined
    if (!typed.name.trim())
      return edited.showErrors('Routine name is required.', { name: 'Routine name is required.' })
    // Comes before the check of the task, because a comparison needs documents and can have an
    // empty task.
    if (typed.routine_mode === 'compare') return void compare()
    if (!typed.taskDescription.trim())
      return edited.showErrors(`The “What should ${personaName} do?” field is required.`, {
        system_prompt: `Describe what you want ${personaName} to do.`,
      })
    // Saving stops here for now. The dialog's `onApplied` calls `save` rather than `submit`, so
    // the same review isn't asked for twice.
    if (needsReview(known, typed, saved, reviewedTask))
      return setReviewed({ of: edited, form: typed })
    return save()
  }

  let dialog: ReactNode = null
  if (reviewed?.of === edited && id)
    dialog = (
      <PlanDriftDialog
        routineId={id}
        description={reviewed.form.taskDescription}
        steps={reviewed.form.steps}
        personaName={personaName}
        onClose={() => setReviewed(null)}
        onApplied={async (hasChanges) => {
          edited.setReviewed(reviewed.form.taskDescription, hasChanges)
          // Must finish before `save`, which would otherwise send the steps from before the
          // review.
          if (hasChanges) await edited.reloadApplied()
          setReviewed(null)
          void save()
        }}
      />
    )
  else if (preview)
    dialog = (
      <ReviewPlanDialog
        plan={preview.plan}
        personaName={personaName}
        isCreating={saving}
        error={error}
        onCreate={() => void create(preview)}
        onClose={() => setPreview(null)}
      />
    )
  return {
    submit,
    dialog,
    isPreviewing: build !== null,
    progress: conformanceProgressText(build),
    stage: reviewed ? 'review_changes' : preview ? 'preview' : 'configuration',
  }
}
