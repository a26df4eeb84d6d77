import type { ReactNode } from 'react'
import { UiIcon, type IconName } from '../../../kit/icons/index.ts'
import { Section, Table, useIsPhone } from '../../../kit/ui/index.ts'
import './blog-guide.css'

/** Explains how to run a blog, mostly by asking the assistant. */
export const BlogSetupGuide = () => (
  <div className="qv-blog-guide">
    <Section title="Quick Start" isCollapsedOnPhone toolGroup="pub">
      <GuideCard icon="bolt" title="Quick Start" tone="accent">
        <ol>
          <li>Connect your WordPress site. You’ll need an application password.</li>
          <li>Set your company context, so that Quorvin knows what to say about your business.</li>
          <li>Plan your content calendar with Quorvin.</li>
          <li>Review and publish, or let publishing run automatically.</li>
        </ol>
      </GuideCard>
    </Section>

    <GuideStep number={1} title="Connect Your WordPress Site">
      <p>
        Connect your blog with an <b>Application Password</b>, not your regular WordPress password.
      </p>
      <h4>How to create an Application Password:</h4>
      <ol>
        <li>Log in to your WordPress admin dashboard.</li>
        <li>Go to Users → Profile.</li>
        <li>Scroll down to “Application Passwords.”</li>
        <li>Enter “Quorvin” as its name and click “Add New.”</li>
        <li>
          Copy the password. It looks like <code>xxxx xxxx xxxx xxxx</code>.
        </li>
      </ol>
      <h4>Then tell Quorvin:</h4>
      <ExampleMessage>
        Connect my WordPress site at [your site’s address]. My username is [your username]
      </ExampleMessage>
      <p>
        Don’t share your password in the chat. Choose “Add Site” at the top of this panel and enter
        it there.
      </p>
    </GuideStep>

    <GuideStep number={2} title="Set Your Company Context">
      <p>
        This is <em className="qv-blog-critical">critical</em>: Quorvin bases claims about your
        business <b>only</b> on what you provide here.
      </p>
      <h4>Example:</h4>
      <ExampleMessage>{`Set my company context:
- Company: Harbor Roofing
- Founded: 2004
- Location: Port Ellery
- Services: repairs, replacements, inspections
- What sets us apart: the same two-person crew from start to finish
- Certifications: certified slate roofers`}</ExampleMessage>
      <div className="qv-blog-pair">
        <GuideCard icon="close" title="Without context:" tone="error">
          <p>Quorvin can only write generic content about your industry.</p>
        </GuideCard>
        <GuideCard icon="check" title="With context:" tone="success">
          <p>“Since 2004, our certified slate roofers have kept Port Ellery dry.”</p>
        </GuideCard>
      </div>
    </GuideStep>

    <GuideStep number={3} title="Plan Your Content Calendar">
      <h4>Let Quorvin brainstorm:</h4>
      <ExampleMessage>Plan 6 months of blog posts about roof care for homeowners</ExampleMessage>
      <h4>Or provide specific topics:</h4>
      <ExampleMessage>{`Schedule these posts:
- March 5: How to read a roofing quote
- March 19: A 10-minute spring roof check
- April 2: When a repair is all you need`}</ExampleMessage>
      <h4>With SEO keywords:</h4>
      <ExampleMessage>
        Plan 6 months of blog posts around the keywords “roof repair,” “slate roof,” and “gutter
        cleaning”
      </ExampleMessage>
    </GuideStep>

    <GuideStep number={4} title="Review and Publish">
      <p>
        Posts generate automatically on their scheduled date. You can also control them manually:
      </p>
      <div className="qv-blog-pair">
        <GuideCommandCard caption="Generate early" phrase="Generate the March post now" />
        <GuideCommandCard caption="Preview content" phrase="Show me the March blog post" />
        <GuideCommandCard caption="Approve flagged content" phrase="Approve the March post" />
        <GuideCommandCard caption="Publish immediately" phrase="Publish the March post now" />
      </div>
      <div className="qv-blog-pair">
        <GuideCard icon="close" title="Quorvin will NOT:" tone="error">
          <ul>
            <li>Claim awards that aren’t in your context</li>
            <li>Invent statistics</li>
            <li>Create fake testimonials</li>
            <li>Make up credentials</li>
            <li>Claim years of experience without context</li>
          </ul>
        </GuideCard>
        <GuideCard icon="check" title="Quorvin WILL:" tone="success">
          <ul>
            <li>Use industry best practices</li>
            <li>Reference your context accurately</li>
            <li>Use hedging phrases such as “experts recommend...”</li>
            <li>Flag content that needs review</li>
            <li>Focus on reader value</li>
          </ul>
        </GuideCard>
      </div>
      <GuideCard icon="warning" title="When content gets flagged:" tone="warning">
        <p>
          A post with potential issues, such as claims that can’t be verified, goes to the “Review”
          status. Then ask Quorvin to fix it, approve it anyway, or edit it in WordPress.
        </p>
      </GuideCard>
    </GuideStep>

    <Section title="Quick reference commands" isCollapsedOnPhone toolGroup="pub">
      <GuideCard icon="file" title="Quick Reference Commands">
        <Table
          label="Quick Reference Commands"
          entries={COMMANDS}
          columns={COLUMNS}
          getName={({ id }) => id}
        />
      </GuideCard>
    </Section>

    <Section title="Tips for best results" isCollapsedOnPhone toolGroup="pub">
      <GuideCard icon="bulb" title="Tips for Best Results">
        <div className="qv-blog-pair">
          <GuideTipCard title="Be specific about your audience">
            “Write for homeowners who have never hired a roofer before”
          </GuideTipCard>
          <GuideTipCard title="Provide tone guidance">
            “Keep it friendly and simple, with no sales pressure”
          </GuideTipCard>
          <GuideTipCard title="Include your unique value">
            Make sure your company context explains what sets you apart.
          </GuideTipCard>
          <GuideTipCard title="Review the first few posts">
            Then adjust your context and instructions as needed.
          </GuideTipCard>
        </div>
      </GuideCard>
    </Section>
  </div>
)

interface Command {
  /** What the user can ask the assistant to do, such as "Connect a site". */
  id: string
  phrase: string
}

const COMMANDS: readonly Command[] = [
  { id: 'Connect a site', phrase: 'Connect my WordPress site [URL] with username [user]' },
  { id: 'See your sites', phrase: 'Show my WordPress sites' },
  { id: 'Plan content', phrase: 'Plan 6 months of blog posts about [topic]' },
  { id: 'See schedule', phrase: 'Show my scheduled posts' },
  { id: 'Change a topic', phrase: 'Change the [month] post to [new topic]' },
  { id: 'Generate now', phrase: 'Generate the [month] post now' },
  { id: 'Preview', phrase: 'Show me the [month] blog post' },
  { id: 'Approve', phrase: 'Approve the [month] post' },
  { id: 'Publish', phrase: 'Publish the [month] post now' },
  { id: 'See history', phrase: 'What have I published to [site]?' },
]

const COLUMNS = [
  { name: 'What You Want', cell: ({ id }: Command) => id },
  { name: 'Say This', cell: ({ phrase }: Command) => <Phrase>{phrase}</Phrase> },
]

const Phrase = ({ children }: { children: string }) => (
  <code className="qv-blog-phrase">"{children}"</code>
)

const ExampleMessage = ({ children }: { children: string }) => (
  <pre className="qv-blog-sample">"{children}"</pre>
)

interface GuideStepProps {
  number: number
  title: string
  children: ReactNode
}

function GuideStep({ number, title, children }: GuideStepProps) {
  const isPhone = useIsPhone()
  if (isPhone)
    return (
      <Section title={`${number}. ${title}`} isCollapsedOnPhone toolGroup="pub">
        <div className="qv-blog-step">{children}</div>
      </Section>
    )
  return (
    <section className="qv-blog-step qv-shape-container" aria-label={title}>
      <h3>
        <span>{number}</span> {title}
      </h3>
      {children}
    </section>
  )
}

interface GuideCardProps {
  icon: IconName
  title: string
  tone?: 'accent' | 'error' | 'success' | 'warning'
  children: ReactNode
}

const GuideCard = ({ icon, title, tone, children }: GuideCardProps) => (
  <section className="qv-blog-card qv-shape-container" data-tone={tone}>
    <h4>
      <UiIcon name={icon} /> {title}
    </h4>
    {children}
  </section>
)

const GuideCommandCard = ({ caption, phrase }: { caption: string; phrase: string }) => (
  <p className="qv-blog-note qv-shape-container">
    <small>{caption}</small>
    <Phrase>{phrase}</Phrase>
  </p>
)

const GuideTipCard = ({ title, children }: { title: string; children: string }) => (
  <p className="qv-blog-note qv-shape-container">
    <b>{title}</b>
    <span>{children}</span>
  </p>
)
