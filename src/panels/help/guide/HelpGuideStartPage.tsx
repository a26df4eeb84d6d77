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
        Quorvin (QV for short) is your assistant. The tools and options you see depend on your role
        and connected accounts.
      </GuideHeading>
      <GuideStep
        number={1}
        title="Set up your profile"
        body="Quorvin gives better answers when it knows who’s asking. Five minutes now will save you a lot of explaining later."
        how={<MenuPath names={['Right-hand menu', 'My Profile']} />}
        footer="Worth filling in first: name, time zone, communication style, bio."
      />
      <GuideStep
        number={2}
        title="Connect your email"
        body="Quorvin can tell you which emails need a reply, find old messages, and draft responses."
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
          <dd>Use an app password from your Google account.</dd>
          <dt>Microsoft</dt>
          <dd>Sign in with your work or personal account.</dd>
          <dt>Other providers</dt>
          <dd>Enter your IMAP server and password manually.</dd>
          <dt>Several inboxes</dt>
          <dd>Add them one at a time and give each one a name.</dd>
        </dl>
        <p>
          Now try it: <HelpAccentStrong>“Check my email”</HelpAccentStrong>
        </p>
      </GuideStep>
      <GuideStep
        number={3}
        title="Connect your calendar"
        body="Quorvin will know when you’re free and can schedule appointments as you chat."
        how={<MenuPath names={['Right-hand menu', 'Integration Setup', 'Calendars']} />}
        footer="Then ask: “What does my week look like?”"
      />
      <GuideStep
        number={4}
        title="Have your first conversation"
        body="Quorvin has permanent memory. Whatever you tell it today, it will still know next month, in every conversation."
      >
        <ul className="qv-guide-examples">
          <li>“Remember that our office is closed on Fridays.”</li>
          <li>“Write a friendly reminder about an unpaid invoice.”</li>
          <li>“Make a first-day checklist for a new hire.”</li>
          <li>“What can you do for a company like ours?”</li>
        </ul>
        <p>It also learns on its own as you chat.</p>
      </GuideStep>
      <GuideStep
        number={5}
        title="Try voice mode"
        body="For the car, the job site, or whenever you’d rather talk."
      >
        <dl className="qv-guide-ways">
          <dt>Microphone</dt>
          <dd>Speak your message instead of typing it.</dd>
          <dt>Speaker</dt>
          <dd>Hear a response read aloud.</dd>
          <dt>AI Persona</dt>
          <dd>Each persona has its own voice. The owner chooses one in System Settings.</dd>
        </dl>
      </GuideStep>
      <aside className="qv-guide-box">
        <h4>Good to know</h4>
        <ul>
          <li>
            All your tools are in the <HelpAccentStrong>right-hand menu</HelpAccentStrong>. Use{' '}
            <HelpAccentStrong>Customize Tools</HelpAccentStrong> to choose which ones appear.
          </li>
          <li>
            Find ready-to-use prompts in the <HelpAccentStrong>Prompt Library</HelpAccentStrong>.{' '}
            <HelpAccentStrong>Run now</HelpAccentStrong> sends a prompt right away, and{' '}
            <HelpAccentStrong>Edit first</HelpAccentStrong> lets you add your own details.
          </li>
        </ul>
      </aside>
      <aside className="qv-guide-box" data-accent="">
        <h4>What sets Quorvin apart</h4>
        <div className="qv-guide-features">
          <HelpFeatureCard
            icon="brain"
            title="Permanent memory"
            body="Explain something once, and Quorvin will remember it in every conversation."
          />
          <HelpFeatureCard
            icon="star"
            title="Second opinion"
            body="Several AI models look at the same question, so you can see where they agree."
          />
          <HelpFeatureCard
            icon="bolt"
            title="Integrations that act"
            body="Quorvin can read from your connected services and, with your approval, take action in them."
          />
        </div>
      </aside>
      <p className="qv-guide-box" data-dashed="">
        <CirclePlay size={20} aria-hidden="true" />
        <span>
          Prefer to watch? Open <HelpAccentStrong>Video Tutorials</HelpAccentStrong> in the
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
