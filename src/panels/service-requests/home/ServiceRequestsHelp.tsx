import { useSession } from '../../../kit/data/index.ts'
import { UiIcon, type IconName } from '../../../kit/icons/index.ts'
import { CopyButton } from '../../../kit/ui/index.ts'
import { getIntakeEmailAddress } from '../../../lib/intakeAddress.ts'

const CHANNELS: { icon: IconName; title: string; text: string }[] = [
  {
    icon: 'mail',
    title: 'Email',
    text: 'Forward your contact form submissions to your unique Quorvin email address. Quorvin will read the email, classify the request, create a CRM record, notify you, and respond to the sender automatically.',
  },
  {
    icon: 'chat',
    title: 'Client Chat',
    text: 'When a logged-in client asks for an appointment, reports an issue, or requests a quote, Quorvin automatically creates a service request, notifies your team, and confirms with the client.',
  },
  {
    icon: 'globe',
    title: 'Website Widget',
    text: "Your embedded chat widget captures visitor inquiries — even from anonymous visitors who aren't logged in. Appointment requests, support issues, and quote requests all flow into Service Requests automatically.",
  },
  {
    icon: 'phone',
    title: 'Phone Agent',
    text: 'Your AI phone agent answers calls 24/7, collects caller information, creates service requests, checks your calendar, and notifies your team immediately when someone needs a callback. Set it up in the Settings tab.',
  },
]

const STEPS = [
  'Creates a service request record with all details',
  'Notifies you via bell notification and email',
  'Sends a confirmation to the client (if email is available)',
  'Stores the interaction in AI memory for future reference',
  'Includes it in your morning and afternoon briefings',
  'Creates a CRM contact/lead (if CRM is connected in Settings)',
  'Creates a calendar follow-up (if Calendar is connected in Settings)',
  'Creates a support ticket (if Ticketing is connected in Settings)',
]

/** Explains where requests come from and what happens to them. */
export function ServiceRequestsHelp() {
  const slug = useSession(({ emailSlug }) => emailSlug)
  const address = getIntakeEmailAddress(slug || 'your-slug')
  return (
    <article className="qv-service-help">
      <h3>How Service Requests Work</h3>
      <p>
        Service Requests capture every inbound inquiry — appointments, support issues, quotes, and
        general questions — from any channel, in one place.
      </p>
      {CHANNELS.map(({ icon, title, text }) => (
        <section key={title}>
          <h4>
            <UiIcon name={icon} />
            {title}
          </h4>
          <p>{text}</p>
          {icon === 'mail' && address && (
            <>
              <p className="qv-service-address">
                <code>{address}</code>
                <CopyButton text={address} label="Copy to clipboard" />
              </p>
              <p>
                Add this to your website contact forms, business cards, and email auto-forwards.
              </p>
            </>
          )}
        </section>
      ))}
      <hr />
      <section>
        <h4>What happens when a request comes in?</h4>
        <p>For every new request, Quorvin automatically:</p>
        <ul>
          {STEPS.map((step) => (
            <li key={step}>✓ {step}</li>
          ))}
        </ul>
        <p>
          CRM, Calendar, and Ticketing integrations are optional. Service Requests works fully
          without them — those integrations just add automatic syncing.
        </p>
      </section>
    </article>
  )
}
