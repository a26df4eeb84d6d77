/*
 * Shows a lead's stage, contact details, ownership and origin, and lets the user send a question
 * about one of its linked CRM records to the assistant. The draft of the question is kept in the
 * dashboard's view store under the lead's id, not in the form. The form reports each edit as a
 * partial change, which is merged into the draft and handed to the store, and the new draft comes
 * back down as a prop. Sending goes through the host, and the form closes after that succeeds.
 */
import type { FormEvent } from 'react'
import { bindFields, useActionRunner, useStore } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Badge, Button, ActionError, SelectField, TextAreaField } from '../../../kit/ui/index.ts'
import { getPhoneLinkWithExtension } from '../../../lib/phone.ts'
import {
  CrmOwnershipLines,
  leadDisplayName,
  leadStageLabel,
} from '../../../panels/lead-tracker/index.ts'
import { useHome } from '../../useHome.ts'
import type { DashboardLead, LeadSourceLink } from '../records.ts'
import { useViewStore, type LeadQuestion } from '../createDashboardViewStore.ts'
import {
  getCompanyUnlessSameAsName,
  getCrmName,
  buildCrmQuestionPrompt,
  getCrmRecordsAndEmptyText,
  getCrmRecordKey,
  getLeadSourceLabel,
  getCrmRecordLabel,
} from './leadLabels.ts'

/** Details of a lead, with a form for asking the assistant about the lead's record in a CRM. */
export function DashboardLeadDetails({ lead }: { lead: DashboardLead }) {
  const name = leadDisplayName(lead)
  const company = getCompanyUnlessSameAsName(lead)
  const { email, phone, assigned_to_name: assignee, next_action: nextAction } = lead
  return (
    <article className="qv-lead" aria-label={`Lead: ${name}`}>
      <header>
        <b>{name}</b>
        <Badge title="Local Lead Tracker pipeline stage">{leadStageLabel(lead.stage)}</Badge>
      </header>
      {company && <p>{company}</p>}
      <p>
        {email && (
          <a href={`mailto:${encodeURIComponent(email)}`} aria-label={`Email ${name}`}>
            {email}
          </a>
        )}
        {phone && (
          <a href={getPhoneLinkWithExtension(phone)} aria-label={`Call ${name}`}>
            {phone}
          </a>
        )}
        {!email && !phone && 'No contact details saved'}
      </p>
      {assignee && <p>Quorvin assignment: {assignee}</p>}
      <CrmOwnershipLines sources={lead.sources} />
      <p>Origin: {getLeadSourceLabel(lead)}</p>
      {nextAction && <p>Next: {nextAction}</p>}
      <CollapsibleLeadQuestionForm lead={lead} />
    </article>
  )
}

/**
 * Stands in for a lead that has no draft in the store yet. Its empty `record` matches no record
 * key, because keys are JSON arrays, so it means that nothing has been chosen.
 */
const DEFAULT_QUESTION: LeadQuestion = {
  isOpen: false,
  record: '',
  text: 'What is the latest status and recent activity for this lead?',
}

function CollapsibleLeadQuestionForm({ lead }: { lead: DashboardLead }) {
  const view = useViewStore()
  const question = useStore(view, ({ questions }) => questions[lead.id]) ?? DEFAULT_QUESTION
  // Passes on the complete draft, so changing one field keeps the others. Opening the form of an
  // untouched lead, for example, hands over `isOpen: true` together with the empty record and the
  // default text.
  const changeLeadQuestion = (changes: Partial<LeadQuestion>) =>
    view.changeQuestion(lead.id, { ...question, ...changes })
  const { usableRecords, emptyText } = getCrmRecordsAndEmptyText(lead)
  // The second record only decides the button's label. With a single record the button can name
  // its CRM, but with two or more the user still has to choose one in the form.
  const [firstRecord, secondRecord] = usableRecords
  // Without a usable record there is nothing to ask about, so a text replaces both the button and
  // the form. It tells a lead whose linked records are all unavailable from a lead without any
  // linked record.
  if (!firstRecord) return <p>{emptyText}</p>
  const { isOpen } = question
  return (
    <>
      <Button
        size="small"
        tone="quiet"
        aria-expanded={isOpen}
        onClick={() => changeLeadQuestion({ isOpen: !isOpen })}
      >
        {isOpen
          ? 'Close question'
          : secondRecord
            ? 'Ask a linked CRM'
            : `Ask ${getCrmName(firstRecord)} about this lead`}
      </Button>
      <AnimatedCollapse open={isOpen}>
        <LeadQuestionForm
          lead={lead}
          usableRecords={usableRecords}
          question={question}
          onChange={changeLeadQuestion}
        />
      </AnimatedCollapse>
    </>
  )
}

interface QuestionFormProps {
  lead: DashboardLead
  usableRecords: readonly LeadSourceLink[]
  question: LeadQuestion
  onChange: (part: Partial<LeadQuestion>) => void
}

function LeadQuestionForm({ lead, usableRecords, question, onChange }: QuestionFormProps) {
  const { host } = useHome()
  const { run, busy, error } = useActionRunner()
  const { text } = question
  // The draft stores a key instead of the record itself, so the record is looked up again in the
  // current list on each render. If the key matches nothing, a single record is used without
  // asking, since the select field is hidden then. With several records the result stays
  // undefined, which disables the submit button until the user chooses.
  const selectedRecord =
    usableRecords.find((link) => getCrmRecordKey(link) === question.record) ??
    (usableRecords.length === 1 ? usableRecords[0] : undefined)

  async function handleSubmit(event: FormEvent) {
    event.preventDefault()
    // Repeats the condition that disables the button, and also narrows `selectedRecord` for the
    // prompt below. A question of nothing but spaces counts as empty.
    if (!selectedRecord || !text.trim()) return
    // Close the form only after the question has been sent.
    if (
      await run('ask', () => host.sendMessage(buildCrmQuestionPrompt(lead, selectedRecord, text)))
    )
      onChange({ isOpen: false })
  }

  const field = bindFields(question, onChange)
  return (
    <form onSubmit={(event) => void handleSubmit(event)}>
      {usableRecords.length > 1 && (
        <SelectField
          label="Which CRM?"
          {...field('record')}
          options={[
            { value: '', label: 'Choose a linked CRM' },
            ...usableRecords.map((link) => ({
              value: getCrmRecordKey(link),
              label: getCrmRecordLabel(link),
            })),
          ]}
        />
      )}
      <TextAreaField label="Your question" rows={2} {...field('text')} />
      <ActionError>{error}</ActionError>
      <Button type="submit" size="small" busy={busy} disabled={!selectedRecord || !text.trim()}>
        Ask Quorvin
      </Button>
    </form>
  )
}
