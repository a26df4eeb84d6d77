/*
 * Renders where the work stands: steps, next steps and decisions, and a button to continue another
 * group. The steps arrive already chosen and sorted, while the rest is read from `record`. The
 * button sends a "select" action through `actions.runAction`, and shows progress until that
 * promise settles.
 */
import { Section } from '../../../kit/ui/index.ts'
import { formatEntryTime, workbenchEntryKey } from './mergeEntries.ts'
import type { EntryActions } from './WorkbenchEntryDetails.tsx'
import type { WorkbenchEntry, WorkbenchRecord } from './record.ts'
import { AsyncActionButton } from './AsyncActionButton.tsx'

interface WorkStatusProps {
  record: WorkbenchRecord
  /** Steps of the work in this conversation, oldest first. */
  steps: readonly WorkbenchEntry[]
  actions: EntryActions
}

/**
 * Shows the status of the work in a conversation: what has been done, the next steps, and agreed
 * decisions.
 */
export function ConversationWorkStatus({ record, steps, actions }: WorkStatusProps) {
  // `selected` is the group being viewed and `active_id` the one being worked on. With 5 selected
  // and 3 active, the button appears; with 3 and 3, or nothing selected, it doesn't.
  const {
    selected: selectedGroup,
    active_id: activeGroupId,
    next_steps: nextSteps,
    decisions,
  } = record
  // The user can select another group than the one that the conversation is working on.
  const canContinueGroup = selectedGroup && selectedGroup.id !== activeGroupId
  // A step counts as done only if "completed" is its whole status, in upper or lower case:
  // "Completed" matches, "completed partly" doesn't. `|| undefined` makes React omit `data-done`;
  // false would be written as "false", which a `[data-done]` selector still matches. Next steps
  // have the index in their key, because two can have the same text.
  return (
    <Section title="Where we are" icon="clock">
      {canContinueGroup && (
        <AsyncActionButton
          disabled={actions.isAnyRequestRunning}
          onPress={() =>
            actions.runAction({
              action: 'select',
              context_id: selectedGroup.id,
              revision: selectedGroup.revision,
            })
          }
        >
          Continue {selectedGroup.title}
        </AsyncActionButton>
      )}
      {steps.length > 0 ? (
        <ol className="qv-workbench-steps">
          {steps.map((step) => (
            <li
              key={workbenchEntryKey(step)}
              data-done={/^completed$/i.test(step.status) || undefined}
            >
              {step.title}
              <small>{[step.status, formatEntryTime(step)].filter(Boolean).join(' · ')}</small>
            </li>
          ))}
        </ol>
      ) : (
        <p className="qv-workbench-none">No saved steps for this view.</p>
      )}
      {nextSteps.length > 0 && (
        <div className="qv-workbench-next">
          <h3>Next steps</h3>
          <ul>
            {nextSteps.map(({ text, state }, index) => (
              <li key={`${index} ${text}`}>
                {text}
                <small>{state.replaceAll('_', ' ')}</small>
              </li>
            ))}
          </ul>
        </div>
      )}
      {decisions.length > 0 && (
        <Section title="Agreed decisions" className="qv-section-quiet" hidesTitleFromAssistant>
          <ul className="qv-workbench-decisions">
            {decisions.map(({ id, topic, quote }) => (
              <li key={id || topic}>
                <b>{topic}</b>
                <br />
                {quote}
              </li>
            ))}
          </ul>
        </Section>
      )}
    </Section>
  )
}
