import type { ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import { PanelFrame, Section } from '../../../kit/ui/index.ts'
import {
  PolicyBlock,
  PolicyMail,
  PolicyList,
  PolicyParagraph,
  PolicySubheading,
  PolicyTerm,
} from '../elements.tsx'
import './privacy.css'

/**
 * Date that the privacy policy displays as its effective date. Update it with every change to the
 * policy, so that readers notice the change.
 */
const PRIVACY_POLICY_EFFECTIVE_DATE = 'January 01, 2026'

const { VITE_COMPANY_NAME: company = '', VITE_PRIVACY_EMAIL: email = '' } = import.meta
  .env as Record<string, string | undefined>

const Contact = () => <PolicyMail address={email} />

export default function PrivacyPolicyPanel(props: PanelProps) {
  usePanelAdapter({ view: 'policy' })
  return (
    <PanelFrame
      {...props}
      toolGroup="help"
      icon="shield"
      title="Privacy Policy"
      note={`Effective Date: ${PRIVACY_POLICY_EFFECTIVE_DATE}`}
      noteLabel="Panel information"
      closeLabel="Close"
      className="qv-privacy"
    >
      <PolicyBlock>
        <PolicyParagraph>
          {company} (“we”) operates Quorvin, an AI assistant for businesses. This policy explains
          what information we collect, how we use it, who we share it with, and what choices you
          have.
        </PolicyParagraph>
        <PolicyParagraph>By using Quorvin, you agree to this policy.</PolicyParagraph>
      </PolicyBlock>

      <Chapter title="1. Information We Collect">
        <PolicySubheading>1.1 Information you provide</PolicySubheading>
        <PolicyList>
          <li>
            <PolicyTerm>Account:</PolicyTerm> your name, email address, company, role, and encrypted
            password.
          </li>
          <li>
            <PolicyTerm>Profile:</PolicyTerm> details you share about yourself, such as your time
            zone, your work, and what you’d like to be called.
          </li>
          <li>
            <PolicyTerm>Content:</PolicyTerm> your messages, files, recordings, and the records you
            keep in Quorvin’s tools.
          </li>
          <li>
            <PolicyTerm>Memories:</PolicyTerm> facts you ask Quorvin to remember or that it learns
            as you work together.
          </li>
          <li>
            <PolicyTerm>Reminders:</PolicyTerm> what they say, when they’re due, and how you want to
            receive them.
          </li>
        </PolicyList>
        <PolicySubheading>1.2 Information collected automatically</PolicySubheading>
        <PolicyList>
          <li>
            <PolicyTerm>Usage:</PolicyTerm> which features you use, when, and how much.
          </li>
          <li>
            <PolicyTerm>Device and browser:</PolicyTerm> type, version, language, and screen size.
          </li>
          <li>
            <PolicyTerm>Log data:</PolicyTerm> your IP address, the time and result of each request,
            and error reports.
          </li>
        </PolicyList>
        <PolicySubheading>1.3 Information from connected services</PolicySubheading>
        <PolicyParagraph>
          When you connect an outside service, we receive the information you authorize it to share.
          For example:
        </PolicyParagraph>
        <PolicyList>
          <li>messages from a mailbox and events from a calendar;</li>
          <li>files from cloud storage;</li>
          <li>customers, invoices, and orders from business software.</li>
        </PolicyList>
        <PolicyParagraph>
          You can disconnect a service at any time. After that, we won’t receive anything more from
          it.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="2. How We Use Your Information">
        <PolicyParagraph>We use your information to:</PolicyParagraph>
        <PolicyList>
          <li>provide Quorvin and its tools;</li>
          <li>tailor answers to you and your company;</li>
          <li>find problems and improve the service;</li>
          <li>write to you about your account, your requests and changes;</li>
          <li>protect accounts and prevent abuse;</li>
          <li>meet legal obligations.</li>
        </PolicyList>
      </Chapter>

      <Chapter title="3. AI Processing and Generated Content">
        <PolicySubheading>3.1 Processing your input</PolicySubheading>
        <PolicyParagraph>
          To answer you, we send your message and any context it needs to AI model providers, who
          process it on our behalf under contract.
        </PolicyParagraph>
        <PolicySubheading>3.2 Memory and recall</PolicySubheading>
        <PolicyList>
          <li>
            <PolicyTerm>Explicit memories</PolicyTerm> are things you ask Quorvin to remember.
          </li>
          <li>
            <PolicyTerm>Passive memories</PolicyTerm> are facts Quorvin picks up from your
            conversations. You can view, correct, and delete both kinds.
          </li>
        </PolicyList>
        <PolicySubheading>3.3 AI output</PolicySubheading>
        <PolicyParagraph>
          AI-generated text, images, and figures can be wrong. Check them before you rely on them,
          especially for legal, health, or financial questions.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="4. Sharing and Disclosure">
        <PolicySubheading>4.1 Within your organization</PolicySubheading>
        <PolicyParagraph>
          What others in your account can see depends on their role:
        </PolicyParagraph>
        <PolicyList>
          <li>
            <PolicyTerm>Clients</PolicyTerm> see their own conversations and anything shared with
            them.
          </li>
          <li>
            <PolicyTerm>Staff</PolicyTerm> see the records in the tools they use.
          </li>
          <li>
            <PolicyTerm>Administrators</PolicyTerm> also see the account’s members, usage, and
            settings.
          </li>
        </PolicyList>
        <PolicySubheading>4.2 Service providers</PolicySubheading>
        <PolicyParagraph>
          Companies that host, deliver, or process data for us receive what they need to do that
          work and may not use it for anything else.
        </PolicyParagraph>
        <PolicySubheading>4.3 Outside integrations</PolicySubheading>
        <PolicyParagraph>
          To take an action for you in a connected service, Quorvin sends that service the
          information it needs. The service’s own privacy policy applies there.
        </PolicyParagraph>
        <PolicySubheading>4.4 Legal requirements</PolicySubheading>
        <PolicyParagraph>
          We disclose information when required by law or to protect people’s rights and safety.
        </PolicyParagraph>
        <PolicySubheading>4.5 Business transfers</PolicySubheading>
        <PolicyParagraph>
          If our business is sold or merged, your information may be transferred to the new owner,
          who must follow this policy. We’ll let you know before that happens.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="5. Data Retention">
        <PolicySubheading>5.1 Active data</PolicySubheading>
        <PolicyParagraph>
          We keep your information for as long as your account exists, or until you delete it.
        </PolicyParagraph>
        <PolicySubheading>5.2 Deleted data</PolicySubheading>
        <PolicyParagraph>
          When you delete something, it’s removed from the service right away and from our backups
          when they expire.
        </PolicyParagraph>
        <PolicySubheading>5.3 Aggregated data</PolicySubheading>
        <PolicyParagraph>
          We may keep statistics longer if they no longer identify anyone.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="6. Security">
        <PolicyParagraph>We protect your information with measures such as:</PolicyParagraph>
        <PolicyList>
          <li>encryption in transit and in storage;</li>
          <li>access only for people whose work requires it;</li>
          <li>separation between accounts;</li>
          <li>regular reviews and backups.</li>
        </PolicyList>
        <PolicyParagraph>
          You can help by choosing a strong password, keeping it private, and telling us if you
          think someone else is using your account.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="7. Your Rights and Choices">
        <PolicySubheading>7.1 Access and correction</PolicySubheading>
        <PolicyParagraph>
          You can view and correct most of your information in My Profile. For anything else, email{' '}
          <Contact />
        </PolicyParagraph>
        <PolicySubheading>7.2 Memory management</PolicySubheading>
        <PolicyParagraph>
          Ask Quorvin what it knows about you, and tell it what to correct or forget.
        </PolicyParagraph>
        <PolicySubheading>7.3 Data export</PolicySubheading>
        <PolicyParagraph>
          You can download your files and request a copy of your other information.
        </PolicyParagraph>
        <PolicySubheading>7.4 Account deletion</PolicySubheading>
        <PolicyParagraph>
          Request account deletion under “Privacy &amp; Safety” in My Profile, or email <Contact />
        </PolicyParagraph>
        <PolicySubheading>7.5 Communication preferences</PolicySubheading>
        <PolicyParagraph>
          Choose which emails you receive in My Profile. We’ll always email you about security and
          your contract.
        </PolicyParagraph>
        <PolicySubheading>7.6 Residents of California</PolicySubheading>
        <PolicyParagraph>
          You have the right to know what information we have about you and to have it corrected or
          deleted. We won’t treat you differently for exercising these rights. We don’t sell
          personal information.
        </PolicyParagraph>
        <PolicySubheading>7.7 Residents of the European Economic Area</PolicySubheading>
        <PolicyParagraph>
          You can also restrict or object to how we process your information, take your data with
          you, and file a complaint with your data protection authority. To exercise these rights,
          email <Contact />
        </PolicyParagraph>
      </Chapter>

      <Chapter title="8. Children’s Privacy">
        <PolicyParagraph>
          Quorvin is made for businesses and isn’t intended for children. If we learn that a child
          has given us information, we’ll delete it.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="9. International Data Transfers">
        <PolicyParagraph>
          Your information may be processed outside your country. Where the law requires it, we use
          contracts to protect these transfers.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="10. Changes to This Policy">
        <PolicyParagraph>
          If we change this policy, we’ll update the effective date at the top. We’ll also notify
          you of important changes in the app or by email.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="11. Contact Us">
        <PolicyParagraph>
          If you have questions about this policy or your information, contact us here:
        </PolicyParagraph>
        <address className="qv-privacy-contact">
          <strong>{company}</strong>
          <span>
            Email: <Contact />
          </span>
        </address>
      </Chapter>
    </PanelFrame>
  )
}

const Chapter = ({ title, children }: { title: string; children: ReactNode }) => (
  <Section collapsible="phone" icon="file" title={title}>
    {children}
  </Section>
)
