import type { ReactNode } from 'react'
import { Button, DetailList, HintText, Section, Toolbar } from '../../../kit/ui/index.ts'
import { getPhoneLink } from '../../../lib/phone.ts'
import {
  getContactAddressLines,
  formatContactDate,
  getMailtoUrl,
  type CompanyRelationship,
  type Contact,
  type ContactDetail,
  type LinkedLead,
} from '../contacts.ts'
import { OriginalMessageButton } from './OriginalMessageButton.tsx'

interface ContactDetailsProps {
  detail: ContactDetail
  personalOnly: boolean
  onLead?: ((leadId: number) => void) | undefined
  onList?: ((listId: number) => void) | undefined
}

/** Details of a contact in sections. Empty sections are omitted. */
export function ContactDetails({ detail, personalOnly, onLead, onList }: ContactDetailsProps) {
  const { contact, lead_sources: leads, original_request: request } = detail
  const { notes, owner_name: owner } = contact
  const address = getContactAddressLines(contact)
  const dates = [
    ['Last Contact', formatContactDate(contact.last_contact_at)],
    ['Added', formatContactDate(contact.created_at)],
  ] as const
  return (
    <>
      <ContactSection title="Access">
        <p>{getAccessDescription(contact, personalOnly)}</p>
        {owner && contact.access_relationship !== 'owner' && <p>Owner: {owner}</p>}
      </ContactSection>
      <ContactSection title="Contact Information" initiallyOpen>
        <DetailList details={getContactInformationRows(detail)} empty="No details yet." />
      </ContactSection>
      {leads.length > 0 && (
        <ContactSection title="Linked leads">
          {leads.map((lead) => (
            <LeadAndListLinks key={lead.id} lead={lead} onLead={onLead} onList={onList} />
          ))}
        </ContactSection>
      )}
      {(notes || request) && (
        <ContactSection title="Notes">
          {notes && <p className="qv-contact-notes">{notes}</p>}
          <HintText>
            Quorvin can reference these notes when you ask about this contact in chat.
          </HintText>
          <OriginalMessageButton originalRequest={request} />
        </ContactSection>
      )}
      {address.length > 0 && (
        <ContactSection title="Address">
          <p className="qv-contact-notes">{address.join('\n')}</p>
        </ContactSection>
      )}
      {dates.some(([, date]) => date) && (
        <ContactSection title="Activity">
          <DetailList details={dates} />
        </ContactSection>
      )}
    </>
  )
}

const ContactSection = (props: { title: string; initiallyOpen?: boolean; children: ReactNode }) => (
  <Section toolGroup="people" collapsible="phone" {...props} />
)

function getContactInformationRows({ contact, company_relationships: links }: ContactDetail) {
  const { email, phone, company, job_title } = contact
  const { additional_emails, additional_phones } = contact
  const renderMailLink = (address: string) => <a href={getMailtoUrl(address)}>{address}</a>
  const renderPhoneLink = (number: string) => <a href={getPhoneLink(number)}>{number}</a>
  return [
    ['Primary email', email && renderMailLink(email)],
    ['Primary phone', phone && renderPhoneLink(phone)],
    ...additional_emails.map(
      ({ label, value }) => [`${label || 'Other'} email`, value && renderMailLink(value)] as const,
    ),
    ...additional_phones.map(
      ({ label, value }) => [`${label || 'Other'} phone`, value && renderPhoneLink(value)] as const,
    ),
    ['Company relationships', links.length > 0 ? links.map(renderCompanyRelationship) : null],
    ['Company', company],
    ['Job Title', job_title],
  ] as const
}

const renderCompanyRelationship = ({
  company_id,
  company_name,
  role,
  handles,
}: CompanyRelationship) => (
  <div key={company_id}>
    <b>{company_name}</b>
    {role && ` — ${role}`}
    {handles && ` · ${handles}`}
  </div>
)

function getAccessDescription(contact: Contact, personalOnly: boolean): string {
  if (personalOnly) return 'Saved in your personal address book.'
  if (contact.visibility === 'company') return 'Available to account administrators and staff.'
  if (contact.access_relationship === 'shared')
    return 'The owner shared this contact with you as view-only.'
  return 'Available to the owner, account administrators, and staff selected through sharing.'
}

interface LeadLineProps extends Pick<ContactDetailsProps, 'onLead' | 'onList'> {
  lead: LinkedLead
}

/**
 * Links to the lead from which a contact was created, and to the saved lists that contain the lead.
 * Users without access to leads or lists see plain text.
 */
function LeadAndListLinks({ lead, onLead, onList }: LeadLineProps) {
  const { id, title, created_with_lead, lists } = lead
  const sourceLabel = created_with_lead ? 'Added from Lead Tracker' : 'Lead Tracker'
  return (
    <Toolbar>
      <OptionalButton onOpen={onLead && (() => onLead(id))}>
        {sourceLabel} · {title}
      </OptionalButton>
      {lists.map((list) => (
        <OptionalButton key={list.id} onOpen={onList && (() => onList(list.id))}>
          MI list · {list.title || 'Open saved list'}
        </OptionalButton>
      ))}
    </Toolbar>
  )
}

const OptionalButton = ({
  onOpen,
  children,
}: {
  onOpen: (() => void) | undefined
  children: ReactNode
}) =>
  onOpen ? (
    <Button size="small" onClick={onOpen}>
      {children}
    </Button>
  ) : (
    <span>{children}</span>
  )
