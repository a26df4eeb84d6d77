/*
 * Displays one turn of a conversation as evidence: the user's message, the request id, the routes,
 * the operations and the reason for its accuracy state. It keeps no state and loads nothing.
 * Flagging is left to the parent through `onFlag`.
 */
import { Badge, Button, HintText, type Tone } from '../../../kit/ui/index.ts'
import { getTurnRequestId, getResponseAccuracyState, type QaTrajectoryTurn } from './trajectory.ts'

interface TurnCardProps {
  turn: QaTrajectoryTurn
  number: number
  onFlag: () => void
}

/**
 * Other states, such as `unknown`, get the warning tone where the badge is rendered.
 */
const TONES: Record<string, Tone> = { supported: 'success', contradicted: 'error' }

export function ConversationTurnCard({ turn, number, onFlag }: TurnCardProps) {
  const state = getResponseAccuracyState(turn)
  // Empty parts stay visible as question marks. Without an owner and a routed intent, but with the
  // second-stage intent `refund`, the text is "owner? / refund". A turn without routes gives an
  // empty list, which is displayed as "not structurally captured".
  const routes = turn.routing.map(
    ({ route_owner: owner, routed_intent: intent, stage2_intent: second }) =>
      `${owner || 'owner?'} / ${intent || second || '?'}`,
  )
  return (
    <article className="qv-inspector-turn qv-shape-container" data-state={state}>
      <h3>
        Turn {number} <Badge tone={TONES[state] ?? 'warning'}>{state.toUpperCase()}</Badge>
      </h3>
      <p className="qv-inspector-words">{turn.user.message || '(no user row)'}</p>
      <HintText as="div">
        <p>Request: {getTurnRequestId(turn) || 'legacy/thread-window'}</p>
        <p>Route: {routes.join(', ') || 'not structurally captured'}</p>
        <p>
          Operations: {turn.operations.length} · Pending: {turn.pending.length}
        </p>
        {turn.operations.map((operation, index) => (
          // oxlint-disable-next-line react/no-array-index-key
          <p key={index}>
            • {operation.domain}.{operation.action}: {operation.status} /{' '}
            {operation.verification_level || 'unverified'} <small>{operation.operation_uuid}</small>
          </p>
        ))}
        <p>{turn.response_truth.reason}</p>
      </HintText>
      <Button tone="quiet" size="small" onClick={onFlag}>
        Flag for review
      </Button>
    </article>
  )
}
