import type { ReactNode } from 'react'
import { HelpGuideIcon, type HelpIconName } from './HelpGuideIcon.tsx'
import './elements.css'

interface WithChildren {
  children: ReactNode
}

/**
 * An example of a request to the assistant. It's excluded when the assistant reads the panel's
 * text.
 */
export const HelpCommandCode = ({ children }: WithChildren) => (
  <code className="qv-help-command">{children}</code>
)

/** Highlights the name of a menu or control, or an example of what to say to the assistant. */
export const HelpAccentStrong = ({ children }: WithChildren) => (
  <strong className="qv-help-accent">{children}</strong>
)

interface HelpFeatureCardProps {
  icon: HelpIconName
  title: string
  body: string
}

export const HelpFeatureCard = ({ icon, title, body }: HelpFeatureCardProps) => (
  <div className="qv-help-feature">
    <h4>
      <HelpGuideIcon name={icon} accent />
      {title}
    </h4>
    <p>{body}</p>
  </div>
)

export const PolicyBlock = ({ children }: WithChildren) => (
  <div className="qv-policy-block">{children}</div>
)

export const PolicySubheading = ({ children }: WithChildren) => (
  <h4 className="qv-policy-subheading">{children}</h4>
)

export const PolicyParagraph = ({ children }: WithChildren) => (
  <p className="qv-policy-text">{children}</p>
)

export const PolicyList = ({ children }: WithChildren) => (
  <ul className="qv-policy-text qv-policy-list">{children}</ul>
)

/**
 * The highlighted term at the start of a list item in the privacy policy. Its explanation follows.
 */
export const PolicyTerm = ({ children }: WithChildren) => (
  <strong className="qv-policy-term">{children}</strong>
)

export const PolicyMail = ({ address }: { address: string }) => (
  <a className="qv-policy-link" href={`mailto:${address}`}>
    {address}
  </a>
)
