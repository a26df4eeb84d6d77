/*
 * Shows a lead's details and a collapsible form that sends a question about one of its CRM records
 * through the host. The question's draft is read from the view store by lead id, with a default
 * until there is one. `CrmQuestion` owns the merging of changes and the open state, while
 * `QuestionForm` picks the record, sends the message and asks its parent to close it.
 */
import type { FormEvent } from 'react'
import { bindFields, useAction, useStore } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Badge, Button, Refusal, SelectField, TextAreaField } from '../../../kit/ui/index.ts'
import { dialLink } from '../../../lib/phone.ts'
import {
  CrmOwnershipLines,
  leadDisplayName,
  leadStageLabel,
} from '../../../panels/lead-tracker/index.ts'
import { useHome } from '../../useHome.ts'
import type { DashboardLead, LeadSourceLink } from '../records.ts'
import { useViewStore, type LeadQuestion } from '../view.ts'
import {
  companyOf,
  crmName,
  crmQuestion,
  crmRecords,
  keyOf,
  originOf,
  recordLabel,
} from './leadLabels.ts'

/** Details of a lead, with a form for asking its CRM a question. */
export function LeadItem({ lead }: { lead: DashboardLead }) {
  const name = leadDisplayName(lead)
  const company = companyOf(lead)
  const { email, phone, assigned_to_name: assigned, next_action: next } = lead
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
          <a href={dialLink(phone)} aria-label={`Call ${name}`}>
            {phone}
          </a>
        )}
        {!email && !phone && 'No contact details saved'}
      </p>
      {assigned && <p>Quorvin assignment: {assigned}</p>}
      <CrmOwnershipLines sources={lead.sources} />
      <p>Origin: {originOf(lead)}</p>
      {next && <p>Next: {next}</p>}
      <CrmQuestion lead={lead} />
    </article>
  )
}

/**
 * Used while the store has no entry for the lead. The text gives the user a question that can be
 * sent as it is, and the empty record leaves the choice of a CRM open.
 */
const FIRST: LeadQuestion = {
  isOpen: false,
  record: '',
  text: 'What is the latest status and recent activity for this lead?',
}

function CrmQuestion({ lead }: { lead: DashboardLead }) {
  const view = useViewStore()
  const question = useStore(view, ({ questions }) => questions[lead.id]) ?? FIRST
  // Updates the draft and doesn't send anything, although the store's method is called `ask`. The
  // message is sent in `QuestionForm`. The current draft is spread first, so `{ isOpen: false }`
  // closes the form but keeps the record and text.
  const change = (part: Partial<LeadQuestion>) => view.ask(lead.id, { ...question, ...part })
  const { usable, none } = crmRecords(lead)
  // `only` is the first usable record, and it is the sole one just when `second` is undefined.
  // That is why the button names its CRM only in that case.
  const [only, second] = usable
  if (!only) return <p>{none}</p>
  const { isOpen } = question
  return (
    <>
      <Button
        size="small"
        tone="quiet"
        aria-expanded={isOpen}
        onClick={() => change({ isOpen: !isOpen })}
      >
        {isOpen
          ? 'Close question'
          : second
            ? 'Ask a linked CRM'
            : `Ask ${crmName(only)} about this lead`}
      </Button>
      <AnimatedCollapse open={isOpen}>
        <QuestionForm lead={lead} usable={usable} question={question} onChange={change} />
      </AnimatedCollapse>
    </>
  )
}

interface QuestionFormProps {
  lead: DashboardLead
  usable: readonly LeadSourceLink[]
  question: LeadQuestion
  onChange: (part: Partial<LeadQuestion>) => void
}

function QuestionForm({ lead, usable, question, onChange }: QuestionFormProps) {
  const { host } = useHome()
  const { run, busy, error } = useAction()
  const { text } = question
  // A stored key that is no longer in the list is ignored. With one usable record that record is
  // taken, so the user can ask without a select field. With two or more, `record` is undefined
  // until a choice is made, and the form can't be sent.
  const record =
    usable.find((link) => keyOf(link) === question.record) ??
    (usable.length === 1 ? usable[0] : undefined)

  async function ask(event: FormEvent) {
    // Stops the browser from submitting the form itself, which would load a new page.
    event.preventDefault()
    // Covers the same cases as the disabled button, and lets the code below rely on `record` being
    // defined.
    if (!record || !text.trim()) return
    // The form stays open until the question has been sent.
    if (await run('ask', () => host.send(crmQuestion(lead, record, text))))
      onChange({ isOpen: false })
  }

  const field = bindFields(question, onChange)
  return (
    <form onSubmit={(event) => void ask(event)}>
      {usable.length > 1 && (
        <SelectField
          label="Which CRM?"
          {...field('record')}
          options={[
            { value: '', label: 'Choose a linked CRM' },
            ...usable.map((link) => ({ value: keyOf(link), label: recordLabel(link) })),
          ]}
        />
      )}
      <TextAreaField label="Your question" rows={2} {...field('text')} />
      <Refusal>{error}</Refusal>
      <Button type="submit" size="small" busy={busy} disabled={!record || !text.trim()}>
        Ask Quorvin
      </Button>
    </form>
  )
}
