import { Button, HelpTrigger, List, Row, Toolbar } from '../../../kit/ui/index.ts'
import { useCallAvailability } from './useCallAvailability.ts'

interface LiveTransferNumbersProps {
  /** Opens the settings of the numbers, for users who can change them. */
  onOpenServiceSettings?: (() => void) | undefined
  disabled?: boolean
}

/** The private numbers to which the user's live calls are transferred. */
export function LiveTransferNumbers(props: LiveTransferNumbersProps) {
  const { onOpenServiceSettings, disabled = false } = props
  const { availability, load } = useCallAvailability()
  const numbers = availability?.transfer_numbers
  return (
    <section aria-label="Live transfers to">
      <Toolbar>
        <h3>Live transfers to</h3>
        <HelpTrigger variant="assistant-help" title="Live transfer number">
          <p>
            These are the private direct numbers linked to you. Several departments can share one
            number. Changing your call availability does not change the saved number or your
            administrator’s transfer schedule.
          </p>
        </HelpTrigger>
      </Toolbar>
      {!availability && !load.error ? (
        <p>Loading…</p>
      ) : !numbers ? (
        <p>
          Transfer details are unavailable. Refresh Communications or contact your administrator.
        </p>
      ) : numbers.length === 0 ? (
        <p>No live-transfer number linked to you</p>
      ) : (
        <List>
          {numbers.map(({ number, labels }) => (
            <Row key={number} startContent="phone" title={number} note={labels.join(' · ')} />
          ))}
        </List>
      )}
      {availability?.can_manage_reception && onOpenServiceSettings && (
        <Button size="small" disabled={disabled} onClick={onOpenServiceSettings}>
          Service Requests Settings
        </Button>
      )}
    </section>
  )
}
