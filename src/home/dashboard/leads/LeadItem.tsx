import { useState, type FormEvent } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Badge, Button, Notice, SelectField, TextAreaField } from '../../../kit/ui/index.ts'
import {
  CrmOwnershipLines,
  leadDisplayName,
  leadStageLabel,
  type LeadSourceLink,
} from '../../../panels/lead-tracker/index.ts'
import { useHome } from '../../useHome.ts'
import type { DashboardLead } from '../records.ts'
import {
  companyOf,
  crmName,
  crmQuestion,
  crmRecords,
  keyOf,
  originOf,
  recordLabel,
} from './words.ts'

/** A lead with all that is known of it, and a question to its CRM. */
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
          <a href={`tel:${encodeURIComponent(phone)}`} aria-label={`Call ${name}`}>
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

function CrmQuestion({ lead }: { lead: DashboardLead }) {
  const [isOpen, setOpen] = useState(false)
  const { usable, none } = crmRecords(lead)
  const [only, second] = usable
  if (!only) return <p>{none}</p>
  return (
    <>
      <Button size="small" tone="quiet" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {isOpen
          ? 'Close question'
          : second
            ? 'Ask a linked CRM'
            : `Ask ${crmName(only)} about this lead`}
      </Button>
      <AnimatedCollapse open={isOpen} keepMounted>
        <QuestionForm lead={lead} usable={usable} onSent={() => setOpen(false)} />
      </AnimatedCollapse>
    </>
  )
}

interface QuestionFormProps {
  lead: DashboardLead
  usable: readonly LeadSourceLink[]
  onSent: () => void
}

function QuestionForm({ lead, usable, onSent }: QuestionFormProps) {
  const { host } = useHome()
  const [selected, setSelected] = useState('')
  const [question, setQuestion] = useState(
    'What is the latest status and recent activity for this lead?',
  )
  const { run, busy, error } = useAction()
  const record =
    usable.find((link) => keyOf(link) === selected) ?? (usable.length === 1 ? usable[0] : undefined)

  async function ask(event: FormEvent) {
    event.preventDefault()
    if (!record || !question.trim()) return
    // It stays open until the question is on its way.
    if (await run('ask', () => host.send(crmQuestion(lead, record, question)))) onSent()
  }

  return (
    <form onSubmit={(event) => void ask(event)}>
      {usable.length > 1 && (
        <SelectField
          label="Which CRM?"
          value={selected}
          onChange={setSelected}
          options={[
            { value: '', label: 'Choose a linked CRM' },
            ...usable.map((link) => ({ value: keyOf(link), label: recordLabel(link) })),
          ]}
        />
      )}
      <TextAreaField label="Your question" rows={2} value={question} onChange={setQuestion} />
      {error && <Notice tone="error">{error}</Notice>}
      <Button type="submit" size="small" busy={busy} disabled={!record || !question.trim()}>
        Ask Quorvin
      </Button>
    </form>
  )
}
