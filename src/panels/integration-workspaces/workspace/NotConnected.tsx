import { Button, EmptyState } from '../../../kit/ui/index.ts'

interface NotConnectedProps {
  title: string
  onSetup: () => void
}

/** In the place of the records: what is to be done first. */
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
