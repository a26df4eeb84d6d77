import { Check, Circle } from 'lucide-react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { formatRequestAge, type RequestActivity, type RequestIntegrations } from '../requests.ts'

const PLACES = [
  ['calendar', 'Calendar'],
  ['ticketing', 'Ticketing'],
  ['crm', 'CRM'],
] as const

/** Where the service has put copies, and whether somebody has answered. */
export function PushedTo({ integrations }: { integrations: RequestIntegrations }) {
  const { reply } = integrations
  const places = PLACES.map(([key, label]) => {
    const { synced, provider } = integrations[key]
    return { isDone: synced, text: provider ? `${label} (${provider})` : label }
  })
  const answer = reply.sent
    ? { isDone: true, text: reply.method ? `Reply sent (${reply.method})` : 'Reply sent' }
    : { isDone: false, text: 'No reply sent' }
  return (
    <section className="qv-request-pushed">
      <h4>Integrations</h4>
      <ul>
        {[...places, answer].map(({ isDone, text }) => (
          <li key={text} data-tone={isDone ? 'success' : undefined}>
            {isDone ? <Check aria-hidden="true" /> : <Circle aria-hidden="true" />}
            <span className="qv-hidden-text">{isDone ? 'Done:' : 'Not done:'}</span> {text}
          </li>
        ))}
      </ul>
    </section>
  )
}

/** Who did what, the latest first. */
export function History({ activity }: { activity: RequestActivity[] }) {
  if (activity.length === 0) return null
  return (
    <section className="qv-request-history">
      <h4>
        <UiIcon name="clock" />
        Activity
      </h4>
      <ol>
        {activity.map(({ id, user_name, action, new_value, notes, created_at }) => (
          <li key={id}>
            <strong>{user_name}</strong> {action.replaceAll('_', ' ')}
            {new_value && ` → ${new_value.replaceAll('_', ' ')}`}
            {notes && <p>{notes}</p>}
            <small>{formatRequestAge(created_at)}</small>
          </li>
        ))}
      </ol>
    </section>
  )
}
