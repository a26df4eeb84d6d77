import { useLoad } from '../../../kit/data/index.ts'
import { List, Row } from '../../../kit/ui/index.ts'
import { loadLinkableRecords } from '../goals.ts'

export interface ConnectedGoalsProps {
  planId: number
  /** Number that increases with each change to the plan. The goals are then reloaded. */
  revision: number
  onOpen: (goalId: number) => void
}

/** The goals that a plan supports. Renders nothing if there aren't any. */
export default function ConnectedGoals({ planId, revision, onOpen }: ConnectedGoalsProps) {
  const goals = useLoad(
    ['goals of plan', planId, revision],
    (signal) => loadLinkableRecords('goals_for_plan', planId, signal),
    { keepPreviousData: true },
  )
  if (!goals.data?.length) return null
  return (
    <section aria-labelledby="qv-connected-goals">
      <h3 id="qv-connected-goals">Connected goals</h3>
      {/* Goals are private, so hide them from the assistant. */}
      <List data-panel-private="">
        {goals.data.map(({ id, title, relationship }) => (
          <Row
            key={id}
            startContent="goal"
            title={title}
            note={relationship}
            onOpen={() => onOpen(Number(id))}
          />
        ))}
      </List>
    </section>
  )
}
