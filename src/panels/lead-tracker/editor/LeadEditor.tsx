import { useEffect } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner, useLoadRecord, useStableCallback } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  FormFooter,
  Notice,
  Skeleton,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { PersonAlertPreference } from '../../contacts/index.ts'
import { LeadAssignment } from '../list/leadParts.tsx'
import { loadLead, type LeadDetail, type LeadPage } from '../requests.ts'
import { convertFollowUpTimeToUtc } from '../leadDraft.ts'
import { isArchivedOrDeleted, leadDisplayTitle, canEditLead, type TrackedLead } from '../tracked.ts'
import { LeadDetails } from './LeadDetails.tsx'
import { LeadFields } from './LeadFields.tsx'
import { useLeadForm } from './useLeadForm.ts'
import './lead-editor.css'

export interface LeadEditorProps {
  /** Id of the lead to edit, or null to create one. */
  leadId: number | null
  /** The lead as the list contains it. Displayed until the complete lead has loaded. */
  listedLead: TrackedLead | null
  /** The loaded page of the lead list, which also contains the salespeople and connections. */
  leadPage?: LeadPage
  onAsk: (text: string) => void
  onContact: (contactId: number) => void
  /**
   * Called when an action on the lead starts or ends. The tabs are disabled in between. Must be the
   * same function on every render.
   */
  onRunningChange: (isActing: boolean) => void
  onClose: () => void
  /** Called after each save, with the saved lead, or with null if it was created. */
  onSaved: (existingLead: TrackedLead | null) => void
  /** Called after an action that closes the editor, such as archiving the lead. */
  onActionDone: (message: string) => void
}

/** Form for editing an opened lead, with buttons that send the lead to other tools. */
export function LeadEditor({ leadId, listedLead, ...props }: LeadEditorProps) {
  const load = useLoadRecord(['lead', leadId], (signal) => loadLead(leadId ?? 0, signal), {
    enabled: leadId !== null,
    reloadOn: ['lead_tracker'],
  })
  usePanelAdapter({ loading: load.loading })
  if (leadId === null) return <LeadForm {...props} latestLead={null} />

  // While the lead is loading, or if loading fails temporarily, show the form with the data from
  // the list.
  const detail = load.data ?? (!load.isLost && listedLead ? { lead: listedLead } : undefined)
  return (
    <>
      <ErrorNotices loadState={load} />
      {!detail && !load.error && <Skeleton shape="text" />}
      {detail && <LeadForm {...props} latestLead={detail.lead} people={load.data?.linked_people} />}
    </>
  )
}

interface LeadFormProps extends Omit<LeadEditorProps, 'leadId' | 'listedLead'> {
  /** Null for a new lead. */
  latestLead: TrackedLead | null
  people?: LeadDetail['linked_people'] | undefined
}

function LeadForm(props: LeadFormProps) {
  const { latestLead, people, leadPage, onAsk, onContact } = props
  const { onRunningChange, onClose, onSaved, onActionDone } = props
  // `lead` is the version that the user is editing. It can be older than `latestLead`.
  const { form, lead } = useLeadForm(latestLead, onSaved, onClose)
  usePanelAdapter({
    selected: { lead_id: lead?.id ?? null, revision: lead?.revision ?? null },
    draft: { ...convertFollowUpTimeToUtc(form.values) },
  })

  const action = useActionRunner()
  const runAction = useStableCallback(
    (work: () => unknown) => void action.run('change', lead ? leadDisplayTitle(lead) : '', work),
  )
  const clearError = useStableCallback(action.clearError)
  const isRunning = form.saving || action.busy
  // Actions use the saved lead, so the user has to save their changes first.
  const canStartAction = !form.dirty && !isRunning
  useEffect(() => {
    onRunningChange(isRunning)
    return () => onRunningChange(false)
  }, [isRunning, onRunningChange])

  const confirmCancel = useConfirmLeave()
  const isPhone = useIsPhone()
  const canEdit = !lead || canEditLead(lead)
  const isInactive = lead !== null && isArchivedOrDeleted(lead)
  const title = form.values.title.trim()
  return (
    <form className="qv-lead-editor" onSubmit={form.submit}>
      <header>
        <h3 className="qv-record-name">
          {lead ? `${canEdit ? 'Edit' : 'View'} ${leadDisplayTitle(lead)}` : 'New lead'}
        </h3>
        <p role="status">
          {form.dirty ? 'Unsaved changes' : 'Lead details'}
          {isInactive && ' · Restore this lead to edit it'}
        </p>
      </header>
      {lead && <LeadAssignment lead={lead} hasTeam={leadPage?.team ?? false} />}
      {lead && !isInactive && (
        <PersonAlertPreference type="lead" id={lead.id} name={leadDisplayTitle(lead)} />
      )}
      {!canEdit && (
        <Notice>View only. The assigned salesperson or an administrator can edit this lead.</Notice>
      )}
      <LeadFields
        form={form}
        isNew={lead === null}
        // Don't disable the fields while an existing lead is being saved, so that the user can keep
        // typing. Other actions disable them.
        disabled={!canEdit || isInactive || action.busy}
        {...(leadPage?.team && { salespeople: leadPage.salespeople })}
      />
      {lead && (
        <LeadDetails
          lead={lead}
          people={people}
          connections={leadPage?.connections}
          disabled={!canStartAction}
          error={action.getError('change')}
          clearError={clearError}
          runAction={runAction}
          onAsk={onAsk}
          onContact={onContact}
          onActionDone={(message) => {
            form.discard()
            onActionDone(message)
          }}
        />
      )}
      {!isInactive && (
        <FormFooter
          form={form}
          saveLabel={form.saving ? 'Saving…' : 'Save lead'}
          canSave={canEdit && title !== '' && !action.busy}
          onCancel={form.dirty ? onClose : undefined}
          confirmCancel={confirmCancel}
        >
          {/* Hide this button on phones while there are unsaved changes. "Cancel" replaces it,
              because a second row of buttons would cover the form's fields. */}
          {!(isPhone && form.dirty) && (
            <Button
              tone="quiet"
              disabled={!lead || !canStartAction}
              onClick={() =>
                lead && onAsk(`Review Lead Tracker lead ${lead.id} and help me plan the next step.`)
              }
            >
              Discuss with Quorvin
            </Button>
          )}
        </FormFooter>
      )}
    </form>
  )
}
