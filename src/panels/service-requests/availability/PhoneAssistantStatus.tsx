import { Badge } from '../../../kit/ui/index.ts'
import { useCallAvailability } from './useCallAvailability.ts'

/** Shows whether the assistant answers the company's calls. */
export function PhoneAssistantStatus() {
  const { availability, load } = useCallAvailability()
  const { phone_agent_enabled: isOn = null, phone_agent_status: status, away } = availability ?? {}
  const getStatusText = () => {
    if (!availability && !load.error) return 'Loading…'
    if (isOn === null) return 'Status unavailable'
    return isOn ? 'On' : 'Off'
  }
  const getNote = () => {
    if (isOn === null) return null
    if (status === 'setup_required') return 'Phone connection required'
    return away ? 'You’re Away · taking messages' : null
  }
  const note = getNote()
  return (
    <p aria-label="Phone Assistant status" role="status">
      <Badge icon="dot" tone={isOn ? 'success' : 'neutral'}>
        Phone Assistant · {getStatusText()}
      </Badge>
      {note && <small> {note}</small>}
    </p>
  )
}
