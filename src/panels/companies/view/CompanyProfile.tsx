import type { ReactNode } from 'react'
import { EmojiText } from '../../../kit/icons/index.ts'
import { Badge, Chips, Facts, Hint, OutsideLink, Section } from '../../../kit/ui/index.ts'
import { dialLink } from '../../../lib/phone.ts'
import { formatCount, plural } from '../../../lib/text.ts'
import { path, webAddress } from '../../../lib/urls.ts'
import { CompanyEmailAttachments } from '../../email/index.ts'
import { statusOf, wordsOf, type Company, type CompanyDetail } from '../company.ts'
import { timeZoneLabel } from '../profile/profileFields.ts'
import { RecentDocuments, type RecentDocumentsProps } from './RecentDocuments.tsx'
import { addressOf, capitalized, factsOf, hoursOf, servicePrice } from './profileTexts.ts'

interface CompanyProfileProps extends Pick<RecentDocumentsProps, 'onDocuments'> {
  detail: CompanyDetail
}

const SOCIAL = [
  ['Facebook', 'facebook'],
  ['Twitter/X', 'twitter'],
  ['LinkedIn', 'linkedin'],
  ['Instagram', 'instagram'],
  ['Google Business', 'google_business'],
] as const

const ABOUT = [
  'mission_statement',
  'core_values',
  'description',
  'bio',
  'employee_count',
  'annual_revenue',
  'certifications_licenses',
  'tags',
] as const
const CONTACT = ['phone', 'email', 'website', 'address1', 'city'] as const

const hasSome = (company: Company, fields: readonly (keyof Company)[]) =>
  fields.some((field) => company[field])

/** Read-only view of a company. */
export function CompanyProfile({ detail, onDocuments }: CompanyProfileProps) {
  const { company, role, services, faqs, team_contacts, company_users, projects } = detail
  const status = statusOf(company.status)
  const hours = hoursOf(company)
  const social = SOCIAL.filter(([, name]) => company[name])
  const policies = [
    ['Cancellation', company.cancellation_policy],
    ['Refunds', company.refund_policy],
    ['Payment Terms', company.payment_terms],
    ['Booking', company.booking_requirements],
  ] as const
  const has = (...roles: string[]) => roles.includes(role)

  return (
    <>
      <div className="qv-company-head">
        <Badge tone={status?.tone}>{capitalized(company.status || 'inactive')}</Badge>
        {company.is_internal && <Badge tone="info">INTERNAL</Badge>}
        {company.elevator_pitch && <p>{company.elevator_pitch}</p>}
        {factsOf(company).map(({ text, isLong }) => (
          <span key={text} className="qv-company-fact" data-long={isLong || undefined}>
            <EmojiText text={text} />
          </span>
        ))}
      </div>
      <div className="qv-company-columns">
        <div>
          <Part title="About">
            {!hasSome(company, ABOUT) && <Hint>Nothing filled in yet.</Hint>}
            <Long name="Mission" text={company.mission_statement} />
            <Long name="Core Values" text={company.core_values} />
            <Long name="Description" text={company.description} />
            <Long name="About" text={company.bio} />
            <Facts
              facts={[
                ['Employees', company.employee_count ? formatCount(company.employee_count) : null],
                ['Annual Revenue', company.annual_revenue],
              ]}
            />
            <Long name="Certifications & Licenses" text={company.certifications_licenses} />
            {company.tags && (
              <Chips aria-label="Tags">
                {company.tags
                  .split(',')
                  .map((tag) => tag.trim())
                  .filter(Boolean)
                  .map((tag) => (
                    <Badge key={tag}>{tag}</Badge>
                  ))}
              </Chips>
            )}
          </Part>
          {services.length > 0 && (
            <Part title={`Services (${services.length})`}>
              <ul className="qv-company-entries">
                {services.map((service) => (
                  <li key={service.id}>
                    <div>
                      <strong>{service.name}</strong>
                      {service.description && <p>{service.description}</p>}
                    </div>
                    <div>
                      <b>{servicePrice(service)}</b>
                      {service.category && <p>{service.category}</p>}
                    </div>
                  </li>
                ))}
              </ul>
            </Part>
          )}
          <Part title="Contact Information">
            {!hasSome(company, CONTACT) && <Hint>Nothing filled in yet.</Hint>}
            <Facts
              facts={[
                ['Phone', company.phone && <a href={dialLink(company.phone)}>{company.phone}</a>],
                ['Email', company.email && <a href={`mailto:${company.email}`}>{company.email}</a>],
                ['Website', company.website && <Web address={company.website} />],
                [
                  'Address',
                  addressOf(company).length > 0 && (
                    <span className="qv-company-lines">{addressOf(company).join('\n')}</span>
                  ),
                ],
              ]}
            />
          </Part>
          {social.length > 0 && (
            <Part title="Social Media">
              <p className="qv-company-links">
                {social.map(([label, name]) => (
                  <Web key={name} address={company[name]} label={label} />
                ))}
              </p>
            </Part>
          )}
        </div>
        <div>
          {hours.length > 0 && (
            <Part title="Business Hours">
              {company.timezone && <Hint>{timeZoneLabel(company.timezone)}</Hint>}
              <Facts
                facts={hours.map(({ day, hours: open }) => [
                  day,
                  open ?? <em data-tone="error">Closed</em>,
                ])}
              />
            </Part>
          )}
          {has('admin', 'staff', 'individual_pro') && (
            <CompanyEmailAttachments companyId={company.id} />
          )}
          {has('admin', 'super_admin', 'staff') && (
            <RecentDocuments companyId={company.id} {...{ role, onDocuments }} />
          )}
          {faqs.length > 0 && (
            <Part title="Frequently Asked Questions">
              {faqs.map(({ id, question, answer }) => (
                <div key={id}>
                  <strong>{question}</strong>
                  <p className="qv-company-lines">{answer}</p>
                </div>
              ))}
            </Part>
          )}
          {policies.some(([, text]) => text) && (
            <Part title="Policies">
              {policies.map(([name, text]) => (
                <Long key={name} name={name} text={text} />
              ))}
            </Part>
          )}
          <PriceBook detail={detail} mayManage={has('admin', 'individual_pro')} />
          {team_contacts.length > 0 && (
            <Part title="Key Contacts">
              <ul className="qv-company-entries">
                {team_contacts.map(({ name, role: work, handles, phone, email }, place) => (
                  <li key={place}>
                    <div>
                      <strong>{name}</strong>
                      {work && <p>{work}</p>}
                      {handles && <p>Handles: {handles}</p>}
                    </div>
                    <div>
                      {phone && <a href={dialLink(phone)}>{phone}</a>}
                      {email && <a href={`mailto:${email}`}>{email}</a>}
                    </div>
                  </li>
                ))}
              </ul>
            </Part>
          )}
          <Part title={`Team Members (${company_users.length})`}>
            {company_users.length === 0 && <Hint>No team members assigned.</Hint>}
            <ul className="qv-company-entries">
              {company_users.map(({ id, name, email, role: work }) => (
                <li key={id}>
                  <div>
                    <strong>{name}</strong>
                    {email && <p>{email}</p>}
                  </div>
                  <div>{work && <p>{capitalized(wordsOf(work))}</p>}</div>
                </li>
              ))}
            </ul>
          </Part>
          <Part title={`Projects (${projects.length})`}>
            {projects.length === 0 && <Hint>No projects yet.</Hint>}
            <ul className="qv-company-entries">
              {projects.map(({ id, project_name, type, jira_link }) => (
                <li key={id}>
                  <div>
                    <strong>{project_name}</strong>
                    {type && <p>{type}</p>}
                  </div>
                  <div>{jira_link && <Web address={jira_link} label="Jira Board →" />}</div>
                </li>
              ))}
            </ul>
          </Part>
          {company.staff_notes && has('admin', 'staff', 'individual_pro') && (
            <Part title="Staff Notes">
              <p className="qv-company-lines">{company.staff_notes}</p>
            </Part>
          )}
          {company.admin_notes && has('admin', 'individual_pro') && (
            <Part title="Admin Notes" icon="lock">
              <p className="qv-company-lines">{company.admin_notes}</p>
            </Part>
          )}
        </div>
      </div>
    </>
  )
}

interface PartProps {
  title: string
  icon?: 'lock'
  children: ReactNode
}

const Part = (props: PartProps) => <Section {...props} folds="phone" />

interface LongProps {
  name: string
  text: string
}

/** A text below its label. */
const Long = ({ name, text }: LongProps) =>
  text && (
    <div>
      <Hint>{name}</Hint>
      <p className="qv-company-lines">{text}</p>
    </div>
  )

interface WebProps {
  address: string
  label?: string
}

/** Renders what users have entered as a website. Invalid addresses are shown as plain text. */
const Web = ({ address, label = address }: WebProps) => {
  const href = webAddress(address)
  return href ? <OutsideLink href={href}>{label}</OutsideLink> : <span>{address}</span>
}

interface PriceBookProps {
  detail: CompanyDetail
  mayManage: boolean
}

const PriceBook = ({ detail, mayManage }: PriceBookProps) => {
  const { company, product_count: all, active_product_count: active } = detail
  if (!(all > 0)) return null
  return (
    <Part title={`Products & Pricing (${all})`}>
      <p>{plural(active, 'active product')} in catalog</p>
      {mayManage && (
        <p>
          <a href={path`/admin/companies/${company.id}/products`}>Manage Price Book →</a>
        </p>
      )}
    </Part>
  )
}
