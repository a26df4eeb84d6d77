import { CirclePlay } from 'lucide-react'
import type { ReactNode } from 'react'
import { Section } from '../../../kit/ui/index.ts'
import { GuideHeading } from './GuideHeading.tsx'
import { HelpAccentStrong, HelpFeatureCard } from '../elements.tsx'

/** The start page of the help guide, which explains the first steps to new users. */
export function HelpGuideStartPage() {
  return (
    <div className="qv-guide-start">
      <GuideHeading title="Welcome to Quorvin">
        Quorvin is your assistant; where space is tight, the app calls it QV. The tools and options
        you see depend on your role and your connected accounts.
      </GuideHeading>
      <GuideStep
        number={1}
        title="Set up your profile"
        body="Quorvin answers better when it knows who’s asking. Five minutes now will save you a lot of explaining."
        how={<MenuPath names={['Right-hand menu', 'My Profile']} />}
        footer="Worth filling in first: name, time zone, communication style, bio."
      />
      <GuideStep
        number={2}
        title="Connect your email"
        body="Then Quorvin can tell you what needs an answer, find old messages and draft replies."
        how={
          <MenuPath
            names={[
              'My Profile',
              'Communications',
              'Email & Calendar Accounts',
              'Add an email account',
            ]}
          />
        }
      >
        <dl className="qv-guide-ways">
          <dt>Google</dt>
          <dd>Use an app password, which you create in your Google account.</dd>
          <dt>Microsoft</dt>
          <dd>Sign in with your work or personal account.</dd>
          <dt>Any other mailbox</dt>
          <dd>Enter the IMAP server and your password by hand.</dd>
          <dt>Several inboxes</dt>
          <dd>Add them one at a time and give each its own name.</dd>
        </dl>
        <p>
          Then try it: <HelpAccentStrong>“Check my email”</HelpAccentStrong>
        </p>
      </GuideStep>
      <GuideStep
        number={3}
        title="Connect your calendar"
        body="So Quorvin knows when you’re free and can make appointments while you talk."
        how={<MenuPath names={['Right-hand menu', 'Integration Setup', 'Calendars']} />}
        footer="Then ask: “What does my week look like?”"
      />
      <GuideStep
        number={4}
        title="Have your first conversation"
        body="Quorvin has a permanent memory: what you tell it today, it knows next month, in every conversation."
      >
        <ul className="qv-guide-examples">
          <li>“Remember that our office is closed on Fridays.”</li>
          <li>“Write a friendly reminder about an unpaid invoice.”</li>
          <li>“Make a checklist for the first day of a new colleague.”</li>
          <li>“What can you do for a company like ours?”</li>
        </ul>
        <p>It also learns as you chat, without being asked.</p>
      </GuideStep>
      <GuideStep
        number={5}
        title="Try voice mode"
        body="For the car, the job site and anyone who’d rather talk."
      >
        <dl className="qv-guide-ways">
          <dt>Microphone</dt>
          <dd>Speak your message instead of typing it.</dd>
          <dt>Speaker</dt>
          <dd>Have an answer read aloud.</dd>
          <dt>AI Persona</dt>
          <dd>Choose the voice that answers you in the settings.</dd>
        </dl>
      </GuideStep>
      <aside className="qv-guide-box">
        <h4>Good to know</h4>
        <ul>
          <li>
            All tools are in the <HelpAccentStrong>right-hand menu</HelpAccentStrong>. Choose what
            it shows with <HelpAccentStrong>Customize Tools</HelpAccentStrong>.
          </li>
          <li>
            The <HelpAccentStrong>Prompt Library</HelpAccentStrong> has requests that work: press{' '}
            <HelpAccentStrong>Run now</HelpAccentStrong>, or{' '}
            <HelpAccentStrong>Edit first</HelpAccentStrong> to fill in your own names.
          </li>
        </ul>
      </aside>
      <aside className="qv-guide-box" data-accent="">
        <h4>What sets Quorvin apart</h4>
        <div className="qv-guide-features">
          <HelpFeatureCard
            icon="brain"
            title="Permanent memory"
            body="Explain things once. Quorvin remembers them in every later conversation."
          />
          <HelpFeatureCard
            icon="star"
            title="Second opinion"
            body="Several models look at the same question, and you see where they agree."
          />
          <HelpFeatureCard
            icon="bolt"
            title="Integrations that act"
            body="Connected services aren’t only read: Quorvin gets things done there, once you agree."
          />
        </div>
      </aside>
      <p className="qv-guide-box" data-dashed="">
        <CirclePlay size={20} aria-hidden="true" />
        <span>
          Would you rather watch? Open <HelpAccentStrong>Video Tutorials</HelpAccentStrong> in the
          right-hand menu.
        </span>
      </p>
    </div>
  )
}

const MenuPath = ({ names }: { names: string[] }) =>
  names.map((name, index) => (
    <span key={name}>
      {index > 0 && ' → '}
      <HelpAccentStrong>{name}</HelpAccentStrong>
    </span>
  ))

interface StepProps {
  number: number
  title: string
  body: string
  how?: ReactNode
  footer?: string
  children?: ReactNode
}

function GuideStep({ number, title, body, how, footer, children }: StepProps) {
  return (
    <Section
      collapsible="phone"
      title={title}
      icon={<span className="qv-guide-number">{number}</span>}
      className="qv-guide-step"
    >
      <p>{body}</p>
      {how && (
        <p className="qv-guide-how">
          <b>How:</b> {how}
        </p>
      )}
      {children}
      {footer && <small>{footer}</small>}
    </Section>
  )
}
