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
      family="help"
      icon="shield"
      title="Privacy Policy"
      note={`Effective Date: ${PRIVACY_POLICY_EFFECTIVE_DATE}`}
      noteLabel="Panel information"
      closeLabel="Close"
      className="qv-privacy"
    >
      <PolicyBlock>
        <PolicyParagraph>
          {company} (“we”) operates Quorvin, an AI assistant for companies. This policy explains
          what information we collect, how we use it, who we share it with, and what choices you
          have.
        </PolicyParagraph>
        <PolicyParagraph>By using Quorvin you accept this policy.</PolicyParagraph>
      </PolicyBlock>

      <Chapter title="1. Information We Collect">
        <PolicySubheading>1.1 Information you provide</PolicySubheading>
        <PolicyList>
          <li>
            <PolicyTerm>Account:</PolicyTerm> your name, email address, company and role, and your
            password in encrypted form.
          </li>
          <li>
            <PolicyTerm>Profile:</PolicyTerm> what you tell us about yourself, such as your time
            zone, your work and how you like to be addressed.
          </li>
          <li>
            <PolicyTerm>Content:</PolicyTerm> your messages, files, recordings, and the records you
            keep in the tools.
          </li>
          <li>
            <PolicyTerm>Memories:</PolicyTerm> facts you ask Quorvin to remember, or that it learns
            while you work together.
          </li>
          <li>
            <PolicyTerm>Reminders:</PolicyTerm> what they say, when they’re due, and where they
            should reach you.
          </li>
        </PolicyList>
        <PolicySubheading>1.2 Information collected automatically</PolicySubheading>
        <PolicyList>
          <li>
            <PolicyTerm>Usage:</PolicyTerm> which features are used, when, and how much.
          </li>
          <li>
            <PolicyTerm>Device and browser:</PolicyTerm> their type, version and language, and your
            screen size.
          </li>
          <li>
            <PolicyTerm>Log data:</PolicyTerm> IP address, the time and result of requests, and
            error reports.
          </li>
        </PolicyList>
        <PolicySubheading>1.3 Information from connected services</PolicySubheading>
        <PolicyParagraph>
          When you connect an outside service, we receive the information you allow there. For
          example:
        </PolicyParagraph>
        <PolicyList>
          <li>messages from a mailbox and events from a calendar;</li>
          <li>files from cloud storage;</li>
          <li>customers, invoices and orders from business software.</li>
        </PolicyList>
        <PolicyParagraph>
          You can end a connection at any time. From then on we receive nothing more from it.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="2. How We Use Your Information">
        <PolicyParagraph>We use information to:</PolicyParagraph>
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
        <PolicySubheading>3.1 Processing of your input</PolicySubheading>
        <PolicyParagraph>
          To answer you, we send your message, and what is needed to understand it, to providers of
          AI models. They process it on our behalf, under contract.
        </PolicyParagraph>
        <PolicySubheading>3.2 Memory and recall</PolicySubheading>
        <PolicyList>
          <li>
            <PolicyTerm>Explicit memories</PolicyTerm> are what you ask Quorvin to remember.
          </li>
          <li>
            <PolicyTerm>Passive memories</PolicyTerm> are facts that it picks up in conversations.
            You can read, correct and remove both.
          </li>
        </PolicyList>
        <PolicySubheading>3.3 AI output</PolicySubheading>
        <PolicyParagraph>
          Generated texts, images and figures can be wrong. Check them before you rely on them,
          especially on legal, health and financial questions.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="4. Sharing and Disclosure">
        <PolicySubheading>4.1 Within your organization</PolicySubheading>
        <PolicyParagraph>
          What others in your account can see depends on their role:
        </PolicyParagraph>
        <PolicyList>
          <li>
            <PolicyTerm>Clients</PolicyTerm> see their own conversations and what is shared with
            them.
          </li>
          <li>
            <PolicyTerm>Staff</PolicyTerm> see the records in the tools they work with.
          </li>
          <li>
            <PolicyTerm>Administrators</PolicyTerm> also see the account’s people, usage and
            settings.
          </li>
        </PolicyList>
        <PolicySubheading>4.2 Service providers</PolicySubheading>
        <PolicyParagraph>
          Companies that host, deliver or process data for us receive what their task requires, and
          may use it for nothing else.
        </PolicyParagraph>
        <PolicySubheading>4.3 Outside integrations</PolicySubheading>
        <PolicyParagraph>
          When you have Quorvin act in a connected service, it sends that service what the action
          needs. The service’s own privacy policy applies there.
        </PolicyParagraph>
        <PolicySubheading>4.4 Legal requirements</PolicySubheading>
        <PolicyParagraph>
          We disclose information when the law requires it, or to protect the rights and safety of
          people.
        </PolicyParagraph>
        <PolicySubheading>4.5 Business transfers</PolicySubheading>
        <PolicyParagraph>
          If our business is sold or merged, information may pass to the successor, who is bound by
          this policy. We’ll tell you before that happens.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="5. Data Retention">
        <PolicySubheading>5.1 Active data</PolicySubheading>
        <PolicyParagraph>
          We keep your information for as long as your account exists, or until you delete it.
        </PolicyParagraph>
        <PolicySubheading>5.2 Deleted data</PolicySubheading>
        <PolicyParagraph>
          What you delete is removed from the service right away, and from backups when they expire.
        </PolicyParagraph>
        <PolicySubheading>5.3 Aggregated data</PolicySubheading>
        <PolicyParagraph>
          We may keep statistics that no longer identify anyone for longer.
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
          Please do your part: choose a strong password, don’t share it with anyone, and tell us if
          you think someone else is using your account.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="7. Your Rights and Choices">
        <PolicySubheading>7.1 Access and correction</PolicySubheading>
        <PolicyParagraph>
          You can see and correct most information in My Profile. For everything else write to{' '}
          <Contact />
        </PolicyParagraph>
        <PolicySubheading>7.2 Memory management</PolicySubheading>
        <PolicyParagraph>
          Ask Quorvin what it knows about you, and have it corrected or forgotten.
        </PolicyParagraph>
        <PolicySubheading>7.3 Data export</PolicySubheading>
        <PolicyParagraph>
          You can download your files and ask for a copy of your other information.
        </PolicyParagraph>
        <PolicySubheading>7.4 Account deletion</PolicySubheading>
        <PolicyParagraph>
          Request the deletion in My Profile under “Privacy &amp; Safety”, or write to <Contact />
        </PolicyParagraph>
        <PolicySubheading>7.5 Communication preferences</PolicySubheading>
        <PolicyParagraph>
          Choose in My Profile which emails you receive. Messages about security and your contract
          are always sent.
        </PolicyParagraph>
        <PolicySubheading>7.6 Residents of California</PolicySubheading>
        <PolicyParagraph>
          You have the right to know, delete and correct the information we have about you, and we
          won’t treat you differently for using that right. We don’t sell personal information.
        </PolicyParagraph>
        <PolicySubheading>7.7 Residents of the European Economic Area</PolicySubheading>
        <PolicyParagraph>
          You may also restrict or object to the processing, take your data with you, and file a
          complaint with your data protection authority. To use these rights, write to <Contact />
        </PolicyParagraph>
      </Chapter>

      <Chapter title="8. Children’s Privacy">
        <PolicyParagraph>
          Quorvin is made for companies and isn’t meant for children. If we learn that a child has
          given us information, we delete it.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="9. International Data Transfers">
        <PolicyParagraph>
          Your information may be processed in countries other than your own. Where the law requires
          it, we protect such transfers by contract.
        </PolicyParagraph>
      </Chapter>

      <Chapter title="10. Changes to This Policy">
        <PolicyParagraph>
          When we change this policy, we update the effective date at the top. We’ll also tell you
          about important changes in the app or by email.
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
