import { Badge, Button, HintText, Spinner } from '../../../kit/ui/index.ts'
import type { RoutinePreparation } from '../routines.ts'
import type { RoutineListActions } from './MyRoutines.tsx'

interface PreparationProps {
  preparation: RoutinePreparation
  listActions: RoutineListActions
  personaName: string
}

/**
 * List item for a document comparison that the service is still setting up, or couldn't set up. It
 * has no routine yet.
 */
export function RoutinePreparationStatus({
  preparation,
  listActions,
  personaName,
}: PreparationProps) {
  const { build_id, name, state, message } = preparation
  const isRetrying = listActions.isBusy(`setup ${build_id}`)
  if (state !== 'failed')
    return (
      // This element is focusable, because it receives the focus when a click on “Retry” removes
      // that button.
      <div className="qv-routine-setup qv-shape-container" tabIndex={-1}>
        <Spinner />
        <div>
          <strong>{name}</strong> <Badge tone="accent">Preparing</Badge>
          <HintText>
            {message ||
              `${personaName} is preparing this routine in the background. You may leave this page.`}
          </HintText>
        </div>
      </div>
    )
  return (
    <div
      className="qv-routine-setup qv-shape-container"
      data-failed=""
      data-qv-record={`setup ${build_id}`}
    >
      <div>
        <strong>{name}</strong> <Badge tone="error">Setup failed</Badge>
        <p>{message || 'Setup stopped before it completed.'}</p>
      </div>
      <span className="qv-routine-tools">
        <Button size="small" busy={isRetrying} onClick={() => listActions.retry(preparation)}>
          Retry
        </Button>
        <Button
          size="small"
          tone="quiet"
          disabled={isRetrying}
          busy={listActions.isBusy(`dismiss ${build_id}`)}
          hidesRow
          onClick={() => listActions.dismiss(preparation)}
        >
          Dismiss
        </Button>
      </span>
    </div>
  )
}
