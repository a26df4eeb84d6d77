import { memo } from 'react'
import {
  Button,
  ButtonLink,
  confirmAction,
  ErrorNotices,
  HintText,
  Section,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { getPermanentDeleteConfirmationText } from '../list/purgeQuestion.ts'
import { CRM_NAMES } from '../crmOwnership.ts'
import type { LeadSourceLink } from '../leads.ts'
import { getPhoneLinkWithExtension } from '../../../lib/phone.ts'
import { text } from '../../../lib/read.ts'
import { formatDateTime } from '../../../lib/time.ts'
import {
  runLeadAction,
  saveLeadAsContact,
  type CrmConnection,
  type LeadAction,
  type LinkedPerson,
} from '../requests.ts'
import {
  isArchivedOrDeleted,
  canEditLead,
  getPersonName,
  type LeadActivity,
  type TrackedLead,
} from '../tracked.ts'

interface LeadDetailsProps {
  lead: TrackedLead
  people: readonly LinkedPerson[] | undefined
  connections: readonly CrmConnection[] | undefined
  /**
   * True if the actions are disabled, because the lead has unsaved changes or another action is
   * running.
   */
  disabled: boolean
  /** Error of the last action on the lead, or null. */
  error: string | null
  clearError: () => void
  /** Runs an action on the lead, one at a time. */
  runAction: (work: () => unknown) => void
  onAsk: (text: string) => void
  onContact: (contactId: number) => void
  onActionDone: (message: string) => void
}

/**
 * Shows the contacts and CRM records that are linked to a lead, its history, and actions such as
 * archiving it.
 */
export const LeadDetails = memo(function LeadDetails(props: LeadDetailsProps) {
  const {
    lead,
    people = [],
    connections = [],
    disabled,
    error,
    clearError,
    runAction,
    onAsk,
    onContact,
    onActionDone,
  } = props
  const isInactive = isArchivedOrDeleted(lead)
  const isEditingDisabled = disabled || !canEditLead(lead)
  const isSendingDisabled = isEditingDisabled || isInactive
  const confirmAndRunLeadAction = (name: LeadAction) => {
    if (name === 'purge' && !confirmAction(getPermanentDeleteConfirmationText(1))) return
    runAction(async () => {
      await runLeadAction(lead, name)
      onActionDone('1 of 1 lead(s) updated.')
    })
  }
  const saveLeadToContacts = () =>
    runAction(async () => {
      const { message } = await saveLeadAsContact(lead)
      onActionDone(message || 'Saved to Contacts')
    })
  return (
    <>
      <Section title="Contacts & CRM">
        {people.map((person) => (
          <LinkedPersonRow
            key={person.id}
            person={person}
            disabled={disabled}
            onContact={onContact}
          />
        ))}
        <HintText>
          Your local sales stage is separate from CRM status. A verified link means no new handoff
          is needed.
        </HintText>
        <Toolbar>
          <Button
            size="small"
            disabled={isSendingDisabled || Boolean(lead.contact_id)}
            onClick={saveLeadToContacts}
          >
            {lead.contact_id ? 'Saved to Contacts' : 'Save to Contacts'}
          </Button>
          {connections.map(({ key, provider }) => (
            <Button
              key={key}
              size="small"
              disabled={isSendingDisabled || isVerifiedInCrm(lead, key)}
              onClick={() =>
                onAsk(
                  `Send Lead Tracker lead ${lead.id}, revision ${lead.revision}, to CRM connection ${key}. Please prepare the confirmation.`,
                )
              }
            >
              Send to {provider}
            </Button>
          ))}
        </Toolbar>
        {lead.sources.map((source, index) => (
          <LeadSourceDetails key={index} source={source} />
        ))}
      </Section>
      <Section title="Activity history">
        {lead.activity.length > 0 ? (
          <ul className="qv-lead-activity">
            {lead.activity.map((entry, index) => (
              <li key={index}>{formatActivity(entry)}</li>
            ))}
          </ul>
        ) : (
          <HintText>No activity yet.</HintText>
        )}
      </Section>
      <ErrorNotices actionRunner={{ error, clearError }} />
      <Toolbar>
        {getLeadActions(lead).map((name) => (
          <Button
            key={name}
            size="small"
            tone={name === 'purge' ? 'danger' : 'secondary'}
            disabled={isEditingDisabled}
            onClick={() => confirmAndRunLeadAction(name)}
          >
            {ACTION_LABELS[name]}
          </Button>
        ))}
      </Toolbar>
      <HintText>
        Cleanup affects this tracker only. CRM and Contact Manager records remain intact.
      </HintText>
    </>
  )
})

function getLeadActions({ archived_at, deleted_at }: TrackedLead): LeadAction[] {
  if (deleted_at) return ['restore', 'purge']
  if (archived_at) return ['restore', 'trash']
  return ['touch', 'archive', 'trash']
}

const ACTION_LABELS: Record<LeadAction, string> = {
  touch: 'Mark followed up',
  archive: 'archive',
  trash: 'trash',
  restore: 'restore',
  purge: 'Delete permanently',
}

const isVerifiedInCrm = ({ sources }: TrackedLead, connectionKey: string) =>
  sources.some((source) => source.connection_key === connectionKey && source.verified_at)

interface PersonProps {
  person: LinkedPerson
  disabled: boolean
  onContact: (contactId: number) => void
}

function LinkedPersonRow({ person, disabled, onContact }: PersonProps) {
  const { id, job_title, email, phone } = person
  return (
    <Toolbar>
      <Button size="small" icon="person" disabled={disabled} onClick={() => onContact(id)}>
        {getPersonName(person)} · Open contact
      </Button>
      {job_title && <span>{job_title}</span>}
      {email && (
        <ButtonLink size="small" tone="quiet" href={`mailto:${encodeURIComponent(email)}`}>
          Email this person
        </ButtonLink>
      )}
      {phone && (
        <ButtonLink size="small" tone="quiet" href={getPhoneLinkWithExtension(phone)}>
          Call this person
        </ButtonLink>
      )}
    </Toolbar>
  )
}

/**
 * Shows a linked record of the lead in another system, such as a CRM, with the data that was
 * imported from there.
 */
function LeadSourceDetails({ source }: { source: LeadSourceLink }) {
  const { provider, remote_id, remote_status, verified_at } = source
  const fields = Object.entries<unknown>(source.fields).filter(
    ([name, value]) => name !== 'crm_owner' && value !== null && value !== '',
  )
  const state = verified_at ? 'Verified' : 'Captured'
  return (
    <Section
      title={[CRM_NAMES.get(provider) ?? provider, state, remote_status]
        .filter(Boolean)
        .join(' · ')}
    >
      <p>
        Record {remote_id} ·{' '}
        {verified_at ? `Last verified ${formatDateTime(verified_at)}` : 'Local source'}
      </p>
      {fields.map(([name, value]) => (
        <p key={name}>
          <b>{name.replaceAll('_', ' ')}:</b> {text(value) || JSON.stringify(value)}
        </p>
      ))}
    </Section>
  )
}

const formatActivity = ({ created_at, action, details }: LeadActivity) =>
  [formatDateTime(created_at), action.replaceAll('_', ' '), details].filter(Boolean).join(' · ')
