/*
 * Arranges ready-made content for one user in a fixed order: name and badges, email, company,
 * permissions, then actions. It holds no state, so everything shown comes from the caller.
 */
import type { ReactNode } from 'react'
import { Section } from '../sections/Section.tsx'
import './phone-user-card.css'

interface PhoneUserCardProps {
  name: ReactNode
  /**
   * If this, `email`, `company` or `actions` is missing, its wrapper element is still rendered,
   * just empty.
   */
  badges?: ReactNode
  email?: ReactNode
  company?: ReactNode
  /**
   * Null, undefined or an empty array leaves out the whole section, including its title. Each
   * `label` is also the React key, so labels must be unique within one card.
   */
  permissions?: readonly { label: string; value: ReactNode }[] | null
  actions?: ReactNode
}

/**
 * Card that shows a user of the account on phones. On larger screens, users are displayed in a
 * table.
 */
export function PhoneUserCard(props: PhoneUserCardProps) {
  const { name, badges, email, company, permissions, actions } = props
  return (
    <article className="qv-phone-user-card qv-shape-container">
      <header>
        <strong className="qv-phone-user-name">{name}</strong>
        <span className="qv-phone-user-badges">{badges}</span>
      </header>
      <div className="qv-phone-user-email">{email}</div>
      <div className="qv-phone-user-company">{company}</div>
      {permissions && permissions.length > 0 && (
        <Section title="Access & permissions" toolGroup="phone-admin" hidesTitleFromAssistant>
          <div className="qv-phone-user-permissions">
            {permissions.map(({ label, value }) => (
              <div key={label}>
                <b>{label}</b>
                {value}
              </div>
            ))}
          </div>
        </Section>
      )}
      <div className="qv-phone-user-actions">{actions}</div>
    </article>
  )
}
