/*
 * Turns contact details into links, with the person's name and the sources after each one. A
 * detail of the kind 'phone' gets a phone link, and any other kind a `mailto:` link.
 * `BusinessContacts` shows two labelled groups, which both pass through `ContactLine` to
 * `ContactLinks`.
 */
import { getPhoneLinkWithExtension } from '../../../lib/phone.ts'
import type { ContactDetail, ContactGroups } from './contactDetail.ts'
import { getDataSourceName } from './getDataSourceName.ts'

/** Links to phone numbers and email addresses, each followed by the sources where it was found. */
export const ContactLinks = ({ details }: { details: readonly ContactDetail[] }) =>
  details.map(({ kind, value, key, personName = '', sources = [] }) => (
    <span key={`${key}|${personName}`} className="qv-market-contact">
      <a href={kind === 'phone' ? getPhoneLinkWithExtension(value) : `mailto:${value}`}>{value}</a>
      {personName && ` (${personName})`}
      {sources.map((source) => (
        <small key={source}>{getDataSourceName(source)}</small>
      ))}
    </span>
  ))

export const BusinessContacts = ({ business, other }: ContactGroups) => (
  <>
    <ContactLine name="Business contact" details={business} />
    <ContactLine name="Other listed numbers and emails" details={other} />
  </>
)

/**
 * Without details this returns false, which React renders as nothing, so a group's label doesn't
 * appear without contacts.
 */
const ContactLine = ({ name, details }: { name: string; details: readonly ContactDetail[] }) =>
  details.length > 0 && (
    <div className="qv-market-contacts">
      <small>{name}</small>
      <ContactLinks details={details} />
    </div>
  )
