import { Badge } from '../../../kit/ui/index.ts'
import { useCallAvailability } from './useCallAvailability.ts'

/** Shows whether the assistant answers the company's calls. */
export function PhoneAssistantStatus() {
  const { availability, load } = useCallAvailability()
  const { phone_agent_enabled: isOn, phone_agent_status: status, away } = availability ?? {}
  const isKnown = isOn !== undefined && isOn !== null
  const statusText = isKnown ? (isOn ? 'On' : 'Off') : 'Status unavailable'
  const note =
    status === 'setup_required'
      ? 'Phone connection required'
      : away
        ? 'You’re Away · taking messages'
        : null
  return (
    <p aria-label="Phone Assistant status" role="status">
      <Badge icon="dot" tone={isOn ? 'success' : 'neutral'}>
        Phone Assistant · {availability || load.error ? statusText : 'Loading…'}
      </Badge>
      {isKnown && note && <small> {note}</small>}
    </p>
  )
}
