import { useLoad } from '../../../kit/data/index.ts'
import { List, Row } from '../../../kit/ui/index.ts'
import { loadChoices } from '../goals.ts'

export interface ConnectedGoalsProps {
  planId: number
  /** Grows with each change of the plan. */
  revision: number
  onOpen: (goalId: number) => void
}

/** The goals that a plan serves; without any there is nothing to see. */
export default function ConnectedGoals({ planId, revision, onOpen }: ConnectedGoalsProps) {
  const goals = useLoad(
    ['goals of plan', planId, revision],
    (signal) => loadChoices('goals_for_plan', planId, signal),
    { keepOld: true },
  )
  if (!goals.data?.length) return null
  return (
    <section aria-labelledby="qv-connected-goals">
      <h3 id="qv-connected-goals">Connected goals</h3>
      {/* Goals are the user's own: the assistant reads none of them. */}
      <List data-panel-private="">
        {goals.data.map(({ id, title, relationship }) => (
          <Row
            key={id}
            lead="goal"
            title={title}
            note={relationship}
            onOpen={() => onOpen(Number(id))}
          />
        ))}
      </List>
    </section>
  )
}
