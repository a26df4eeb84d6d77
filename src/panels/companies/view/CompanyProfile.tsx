import type { ReactNode } from 'react'
import { EmojiText } from '../../../kit/icons/index.ts'
import { Badge, Chips, DetailList, HintText, NewTabLink, Section } from '../../../kit/ui/index.ts'
import { getPhoneLinkWithExtension } from '../../../lib/phone.ts'
import { formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import { path, parseWebsiteUrl } from '../../../lib/urls.ts'
import { CompanyEmailAttachments } from '../../email/index.ts'
import {
  getCompanyStatusOption,
  capitalize,
  replaceUnderscoresWithSpaces,
  type Company,
  type CompanyDetail,
} from '../company.ts'
import { getTimeZoneLabel } from '../profile/profileFields.ts'
import { RecentDocuments, type RecentDocumentsProps } from './RecentDocuments.tsx'
import {
  getCompanyAddressLines,
  getCompanyFacts,
  getBusinessHours,
  formatServicePrice,
} from './profileTexts.ts'

interface CompanyProfileProps extends Pick<RecentDocumentsProps, 'onOpenDocuments'> {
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

const hasAnyValue = (company: Company, fields: readonly (keyof Company)[]) =>
  fields.some((field) => company[field])

/** Read-only view of a company. */
export function CompanyProfile({ detail, onOpenDocuments }: CompanyProfileProps) {
  const {
    company,
    role: viewerRole,
    services,
    faqs,
    team_contacts,
    company_users,
    projects,
  } = detail
  const status = getCompanyStatusOption(company.status)
  const hours = getBusinessHours(company)
  const social = SOCIAL.filter(([, name]) => company[name])
  const policies = [
    ['Cancellation', company.cancellation_policy],
    ['Refunds', company.refund_policy],
    ['Payment Terms', company.payment_terms],
    ['Booking', company.booking_requirements],
  ] as const
  const hasRole = (...roles: string[]) => roles.includes(viewerRole)

  return (
    <>
      <div className="qv-company-head">
        <Badge tone={status?.tone}>{capitalize(company.status || 'inactive')}</Badge>
        {company.is_internal && <Badge tone="info">INTERNAL</Badge>}
        {company.elevator_pitch && <p>{company.elevator_pitch}</p>}
        {getCompanyFacts(company).map(({ text, isLong }) => (
          <span key={text} className="qv-company-fact" data-long={isLong || undefined}>
            <EmojiText text={text} />
          </span>
        ))}
      </div>
      <div className="qv-company-columns">
        <div>
          <ProfileSection title="About">
            {!hasAnyValue(company, ABOUT) && <HintText>No details yet.</HintText>}
            <LabeledText name="Mission" text={company.mission_statement} />
            <LabeledText name="Core Values" text={company.core_values} />
            <LabeledText name="Description" text={company.description} />
            <LabeledText name="About" text={company.bio} />
            <DetailList
              details={[
                ['Employees', company.employee_count ? formatCount(company.employee_count) : null],
                ['Annual Revenue', company.annual_revenue],
              ]}
            />
            <LabeledText name="Certifications & Licenses" text={company.certifications_licenses} />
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
          </ProfileSection>
          {services.length > 0 && (
            <ProfileSection title={`Services (${services.length})`}>
              <ul className="qv-company-entries">
                {services.map((service) => (
                  <li key={service.id}>
                    <div>
                      <strong>{service.name}</strong>
                      {service.description && <p>{service.description}</p>}
                    </div>
                    <div>
                      <b data-tone="success">{formatServicePrice(service)}</b>
                      {service.category && <p>{service.category}</p>}
                    </div>
                  </li>
                ))}
              </ul>
            </ProfileSection>
          )}
          <ProfileSection title="Contact Information">
            {!hasAnyValue(company, CONTACT) && <HintText>No details yet.</HintText>}
            <DetailList
              details={[
                [
                  'Phone',
                  company.phone && (
                    <a href={getPhoneLinkWithExtension(company.phone)}>{company.phone}</a>
                  ),
                ],
                ['Email', company.email && <a href={`mailto:${company.email}`}>{company.email}</a>],
                ['Website', company.website && <WebsiteLink address={company.website} />],
                [
                  'Address',
                  getCompanyAddressLines(company).length > 0 && (
                    <span className="qv-company-lines">
                      {getCompanyAddressLines(company).join('\n')}
                    </span>
                  ),
                ],
              ]}
            />
          </ProfileSection>
          {social.length > 0 && (
            <ProfileSection title="Social Media">
              <p className="qv-company-links">
                {social.map(([label, name]) => (
                  <WebsiteLink key={name} address={company[name]} label={label} />
                ))}
              </p>
            </ProfileSection>
          )}
        </div>
        <div>
          {hours.length > 0 && (
            <ProfileSection title="Business Hours">
              {company.timezone && <HintText>{getTimeZoneLabel(company.timezone)}</HintText>}
              <DetailList
                details={hours.map(({ day, hours: openHours }) => [
                  day,
                  openHours ?? <em data-tone="error">Closed</em>,
                ])}
              />
            </ProfileSection>
          )}
          {hasRole('admin', 'staff', 'individual_pro') && (
            <CompanyEmailAttachments companyId={company.id} />
          )}
          {hasRole('admin', 'super_admin', 'staff') && (
            <RecentDocuments
              companyId={company.id}
              role={viewerRole}
              onOpenDocuments={onOpenDocuments}
            />
          )}
          {faqs.length > 0 && (
            <ProfileSection title="Frequently Asked Questions">
              {faqs.map(({ id, question, answer }) => (
                <div key={id}>
                  <strong>{question}</strong>
                  <p className="qv-company-lines">{answer}</p>
                </div>
              ))}
            </ProfileSection>
          )}
          {policies.some(([, text]) => text) && (
            <ProfileSection title="Policies">
              {policies.map(([name, text]) => (
                <LabeledText key={name} name={name} text={text} />
              ))}
            </ProfileSection>
          )}
          <PriceBook detail={detail} canManage={hasRole('admin', 'individual_pro')} />
          {team_contacts.length > 0 && (
            <ProfileSection title="Key Contacts">
              <ul className="qv-company-entries">
                {team_contacts.map(({ name, role: jobTitle, handles, phone, email }, index) => (
                  <li key={index}>
                    <div>
                      <strong>{name}</strong>
                      {jobTitle && <p>{jobTitle}</p>}
                      {handles && <p>Handles: {handles}</p>}
                    </div>
                    <div>
                      {phone && <a href={getPhoneLinkWithExtension(phone)}>{phone}</a>}
                      {email && <a href={`mailto:${email}`}>{email}</a>}
                    </div>
                  </li>
                ))}
              </ul>
            </ProfileSection>
          )}
          <ProfileSection title={`Team Members (${company_users.length})`}>
            {company_users.length === 0 && <HintText>No team members assigned.</HintText>}
            <ul className="qv-company-entries">
              {company_users.map(({ id, name, email, role: userRole }) => (
                <li key={id}>
                  <div>
                    <strong>{name}</strong>
                    {email && <p>{email}</p>}
                  </div>
                  <div>
                    {userRole && <p>{capitalize(replaceUnderscoresWithSpaces(userRole))}</p>}
                  </div>
                </li>
              ))}
            </ul>
          </ProfileSection>
          <ProfileSection title={`Projects (${projects.length})`}>
            {projects.length === 0 && <HintText>No projects yet.</HintText>}
            <ul className="qv-company-entries">
              {projects.map(({ id, project_name, type, jira_link }) => (
                <li key={id}>
                  <div>
                    <strong>{project_name}</strong>
                    {type && <p>{type}</p>}
                  </div>
                  <div>{jira_link && <WebsiteLink address={jira_link} label="Jira Board →" />}</div>
                </li>
              ))}
            </ul>
          </ProfileSection>
          {company.staff_notes && hasRole('admin', 'staff', 'individual_pro') && (
            <ProfileSection title="Staff Notes">
              <p className="qv-company-lines">{company.staff_notes}</p>
            </ProfileSection>
          )}
          {company.admin_notes && hasRole('admin', 'individual_pro') && (
            <ProfileSection title="Admin Notes" icon="lock">
              <p className="qv-company-lines">{company.admin_notes}</p>
            </ProfileSection>
          )}
        </div>
      </div>
    </>
  )
}

interface ProfileSectionProps {
  title: string
  icon?: 'lock'
  children: ReactNode
}

const ProfileSection = (props: ProfileSectionProps) => <Section {...props} collapsible="phone" />

interface LabeledTextProps {
  name: string
  text: string
}

/** A text below its label. */
const LabeledText = ({ name, text }: LabeledTextProps) =>
  text && (
    <div className="qv-company-text">
      <HintText>{name}</HintText>
      <p className="qv-company-lines">{text}</p>
    </div>
  )

interface WebsiteLinkProps {
  address: string
  label?: string
}

/**
 * A link to a company's website, as users have entered it. Invalid addresses are shown as plain
 * text.
 */
const WebsiteLink = ({ address, label = address }: WebsiteLinkProps) => {
  const href = parseWebsiteUrl(address)
  return href ? <NewTabLink href={href}>{label}</NewTabLink> : <span>{address}</span>
}

interface PriceBookProps {
  detail: CompanyDetail
  canManage: boolean
}

const PriceBook = ({ detail, canManage }: PriceBookProps) => {
  const { company, product_count: all, active_product_count: active } = detail
  if (!(all > 0)) return null
  return (
    <ProfileSection title={`Products & Pricing (${all})`}>
      <p>{formatCountWithNoun(active, 'active product')} in catalog</p>
      {canManage && (
        <p>
          <a href={path`/admin/companies/${company.id}/products`}>Manage Price Book →</a>
        </p>
      )}
    </ProfileSection>
  )
}
