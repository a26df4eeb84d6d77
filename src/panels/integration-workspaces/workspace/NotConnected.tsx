import { Button, EmptyState } from '../../../kit/ui/index.ts'

interface NotConnectedProps {
  title: string
  onSetup: () => void
}

/** Displayed instead of the records if the service has to be connected first. */
export const NotConnected = ({ title, onSetup }: NotConnectedProps) => (
  <EmptyState
    icon="link"
    title={title}
    action={
      <Button tone="primary" onClick={onSetup}>
        Integration Setup
      </Button>
    }
  />
)
