/*
 * Takes an action from typed input to a reviewed and decided result in one dialog. Submitting the
 * form sends the input to `requests.prepare`, and the returned action replaces the form with a
 * review. Approving or canceling goes through `requests.decide`, and the status of the answer
 * determines which buttons remain. If the answer is lost, the dialog asks for the saved status
 * instead of sending the decision again. `action` and `isUnsure` drive all of this, and `take`
 * keeps them in step with the latest answer.
 */
import { useState, type ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useAction, useForm, useUnsaved, type Form } from '../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  Facts,
  FieldGrid,
  ModalDialog,
  Notice,
  NumberField,
  Refusal,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { isConflict } from '../../../lib/http.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { createRetryIds, isUnanswered } from '../../../lib/retryIds.ts'
import type { ActionField, ActionForm, Fact } from './description.ts'
import type { WorkspaceAction, WorkspaceRequests } from './records.ts'

interface ActionDialogProps {
  /**
   * Also supplies the starting values, so the dialog reads its fields, target and fixed arguments
   * from here.
   */
  form: ActionForm
  /** Name of the service, such as "JobNimbus". */
  service: string
  requests: WorkspaceRequests
  /**
   * Sent along with the action and its arguments when the action is prepared.
   */
  scope: string
  /** Describes the prepared arguments for the review. */
  review: (values: Record<string, unknown>) => Fact[]
  /** Asked before the panel closes together with the dialog. */
  leaveQuestion: string
  /** Hides the input from the assistant. */
  isPrivate?: boolean
  /** Called after an approved action has changed something at the service. */
  onWritten: () => void
  onClose: () => void
  /** Closes the whole panel, for a preview that can be neither approved nor canceled. */
  onLeave: () => void
}

/**
 * Changes something at an external service. Our service prepares the action, the user reviews it,
 * and it only runs after they approve it.
 */
export function ActionDialog(props: ActionDialogProps) {
  const {
    form: asked,
    requests,
    scope,
    isPrivate = false,
    leaveQuestion,
    onWritten,
    onClose,
    onLeave,
  } = props
  // While this is null, the dialog shows the form. Afterwards it is only replaced by newer states
  // of the action, so there is no way back from the review to the form.
  const [action, setAction] = useState<WorkspaceAction | null>(null)
  /** Whether an approval was sent but no response arrived, so that the result is unknown. */
  const [isUnsure, setUnsure] = useState(false)
  // Retries of the same form reuse the request id after every kind of error.
  const [retryIds] = useState(() => createRetryIds({ neverExpires: true, keepAfter: () => true }))
  // Runs decisions and status checks. Preparing belongs to `form`, which has its own busy state
  // and error.
  const work = useAction()
  // True from sending an approval until its result is known. Leaving then gets a different
  // question, because closing the panel doesn't stop the action.
  const isDeciding = work.isBusy('approve') || isUnsure
  useUnsaved(true, isDeciding ? LEAVE_UNDECIDED : leaveQuestion, { outlivesViews: true })

  const form = useForm(
    asked.values,
    async (typed) => {
      // Typed values come last and win over given ones with the same name. With `given` as {
      // record_id: "r1" } and typed { content: "Hi" }, the arguments are { record_id: "r1",
      // content: "Hi" }. `toArguments` can reshape the typed values first.
      const wanted = {
        action: asked.action,
        arguments: { ...asked.given, ...(asked.toArguments?.(typed) ?? typed) },
        scope,
      }
      // The same `wanted` object is used for the request id and for the request, so that the id
      // belongs to exactly what is sent.
      const prepared = await retryIds.send('action', wanted, (key) =>
        requests.prepare({ ...wanted, request_key: key }),
      )
      // Switches the dialog from the form to the review.
      setAction(prepared)
      return typed
    },
    { adds: true, today: asked.today },
  )

  // Fields that a form may not have. The first one with text becomes the summary of the draft.
  const { summary, name, title } = form.values
  // The draft is only shared while the form is open, and never for private input. After preparing,
  // an empty object replaces it.
  usePanelAdapter(
    action || isPrivate
      ? {}
      : { draft: { action: asked.action, summary: summary || name || title || '' } },
  )

  // Accepts any answer about the action, which also ends the uncertainty. `onWritten` is called
  // only on the change from unwritten to written, so checking again, or going from `partial` to
  // `succeeded`, doesn't report the same action twice.
  function take(next: WorkspaceAction) {
    setUnsure(false)
    setAction(next)
    if (hasWritten(next) && !hasWritten(action)) onWritten()
  }
  // Returns the status as well, because `decide` can't read the new state from `action` before the
  // next render.
  async function check(id: string) {
    const now = await requests.action(id)
    take(now)
    return now
  }
  // Does nothing while other work is running, so a second click can't send a second decision.
  const decide = (id: string, approve: boolean) =>
    !work.busy &&
    work.run(approve ? 'approve' : 'cancel', async () => {
      try {
        take(await requests.decide(id, approve))
      } catch (failure) {
        // Three cases follow: no answer arrived, the decision conflicted with the saved state, or
        // the service refused. Only a refusal is passed on without a check.
        const isLost = isUnanswered(failure)
        if (!isLost && !isConflict(failure)) throw failure
        // The action may have run, or someone may have decided elsewhere. Check its status instead
        // of approving it again.
        if (isLost) setUnsure(true)
        // `isUnsure` was set before this request on purpose. If the check fails too, it stays set,
        // and the footer offers "Check status" instead of another approval.
        const now = await check(id)
        // Still a preview means that the decision had no effect. `take` has already cleared
        // `isUnsure`, so the user sees the first error and can decide again.
        if (now.status === 'preview') throw failure
      }
    })

  // Discards the input without asking. Escape asks first as long as the form is open, and leaves
  // the panel during the review.
  const close = () => {
    form.discard()
    onClose()
  }
  // A fixed field already shows the target in the form, so the note below the title would repeat
  // it.
  const namesTarget = asked.fields.some(({ type }) => type === 'fixed')
  // The user has to answer only while the action is a preview and no decision is in doubt.
  // Otherwise the dialog can be closed with "Done".
  const isPreview = action?.status === 'preview'
  return (
    <ModalDialog
      title={action ? 'Review action' : asked.label}
      note={!namesTarget && <p>{asked.target}</p>}
      closeLabel="Close action"
      busy={form.saving || work.busy}
      mustAnswer={isPreview && !isUnsure}
      onEscape={action || form.saving ? onLeave : () => form.confirmDiscard(onClose)}
      onClose={close}
    >
      {action ? (
        <>
          <ActionReview
            action={action}
            service={props.service}
            facts={props.review(action.arguments)}
            isUnsure={isUnsure}
          />
          <DialogFooter>
            <Refusal>{work.error}</Refusal>
            {isPreview && !isUnsure ? (
              <>
                <Button disabled={work.busy} onClick={() => void decide(action.id, false)}>
                  Cancel action
                </Button>
                <Button
                  tone="primary"
                  busy={work.busy}
                  onClick={() => void decide(action.id, true)}
                >
                  Confirm &amp; submit
                </Button>
              </>
            ) : (
              <>
                {(action.uncertain || isUnsure) && (
                  <Button
                    busy={work.busy}
                    onClick={() => void work.run('check', () => check(action.id))}
                  >
                    Check status
                  </Button>
                )}
                <Button tone="primary" disabled={work.busy} onClick={onClose}>
                  Done
                </Button>
              </>
            )}
          </DialogFooter>
        </>
      ) : (
        <form onSubmit={form.submit}>
          <FieldGrid>
            {asked.fields.map((field) => (
              <FormField key={field.name} {...field} form={form} target={asked.target} />
            ))}
          </FieldGrid>
          <DialogFooter>
            <Refusal>{form.error}</Refusal>
            <Button disabled={form.saving} onClick={close}>
              Cancel
            </Button>
            <Button
              type="submit"
              tone="primary"
              busy={form.saving}
              disabled={asked.fields.some((field) => isMissing(field, form.values))}
            >
              Review action
            </Button>
          </DialogFooter>
        </form>
      )}
    </ModalDialog>
  )
}

const LEAVE_UNDECIDED = 'Close this panel? The action may still go through.'

/**
 * A partial success counts too, since something has changed at the service. Null gives false.
 */
const hasWritten = (action: WorkspaceAction | null) =>
  action?.status === 'succeeded' || action?.status === 'partial'

/**
 * Spaces alone don't count as input. Fixed fields are exempt because they display the target and
 * have no value of their own.
 */
const isMissing = ({ name, type, optional }: ActionField, values: Record<string, string>) =>
  !optional && type !== 'fixed' && !values[name]?.trim()

interface ActionReviewProps {
  action: WorkspaceAction
  service: string
  /**
   * Built from the arguments of the prepared action, not from the typed values, so the user
   * reviews what will be submitted.
   */
  facts: Fact[]
  isUnsure: boolean
}

function ActionReview({ action, service, facts, isUnsure }: ActionReviewProps) {
  // An uncertain result overrides the status: a preview whose approval got no answer is shown as
  // "Not confirmed", not as "Ready for approval".
  const isPreview = action.status === 'preview' && !isUnsure
  return (
    <div className="qv-workspace-review">
      <p>{action.message || (isPreview && `Review before submitting to ${service}.`)}</p>
      <Facts facts={facts} />
      <p role="status">
        <strong>
          {isUnsure
            ? 'Not confirmed'
            : isPreview
              ? 'Ready for approval'
              : titleCaseKey(action.status)}
        </strong>
        {(isUnsure || (!isPreview && action.uncertain)) &&
          ' — Check the saved action status before creating another request.'}
      </p>
      {action.warnings.map((warning) => (
        <Notice key={warning} tone="warning">
          {warning}
        </Notice>
      ))}
    </div>
  )
}

interface FormFieldProps extends ActionField {
  form: Form<Record<string, string>>
  target: string
}

/**
 * Options take precedence over `type`, and a field without a known type becomes a text field.
 */
function FormField(props: FormFieldProps): ReactNode {
  const { name, label, type, options, choose = 'Choose…', optional, maxLength, help } = props
  const { form, target, clears } = props
  const { values, change } = form
  const words = { label, help, required: !optional }
  const control = {
    ...form.field(name),
    value: values[name] ?? '',
    // Both values change in one step. If a field `pipeline` clears `stage`, choosing "p2" sets {
    // pipeline: "p2", stage: "" }, so no stage of the previous pipeline remains.
    onChange: (value: string) => change({ [name]: value, ...(clears && { [clears]: '' }) }),
  }
  // The options are computed from the current values, so a menu can depend on another field. The
  // empty first entry matches the initial '' and counts as missing in a required field.
  if (options)
    return (
      <SelectField
        {...words}
        {...control}
        options={[{ value: '', label: choose }, ...options(values)]}
      />
    )
  // Not connected to the form: it can't be edited and is skipped by the Tab key.
  if (type === 'fixed')
    return (
      <TextField label={label} value={target} readOnly tabIndex={-1} onChange={() => undefined} />
    )
  if (type === 'area')
    return <TextAreaField {...words} {...control} rows={5} maxLength={maxLength} />
  // Form values are strings, so the number is kept as text. The step "any" permits decimals.
  if (type === 'number') return <NumberField inText {...words} {...control} step="any" />
  return <TextField {...words} {...control} type={type} maxLength={maxLength} />
}
