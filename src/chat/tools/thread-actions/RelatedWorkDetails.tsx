/*
 * Renders one piece of work and turns clicks into changes. It keeps no state: each button hands
 * `runChange` a function that calls one of `actions`, and the parent reports progress through
 * `isBusy` and `isRunning`. The dialog reloads the work after a change, so a new or removed link
 * shows up through a new `context`, not through an edit made here.
 */
import { Button, List, Row, Section } from '../../../kit/ui/index.ts'
import {
  isLinkedToThread,
  getLinkedWorkName,
  type WorkContext,
  type createRelatedWorkActions,
} from './relatedWork.ts'

/**
 * The dialog gives the same props to its list of preferences, so a change in one part also
 * disables the buttons in the other.
 */
export interface RelatedWorkChangeProps {
  /**
   * Also true while the work is reloading, so it covers more than `isRunning`, which picks out the
   * one button that shows progress.
   */
  isBusy: boolean
  /** Whether the change with this name is running. */
  isRunning: (name: string) => boolean
  actions: ReturnType<typeof createRelatedWorkActions>
  /**
   * Takes a function, not a promise, so that the request starts only when the runner calls it.
   */
  runChange: (change: () => Promise<unknown>, name?: string) => void
}

interface RelatedWorkDetailsProps extends RelatedWorkChangeProps {
  context: WorkContext
  /** The conversation for which the dialog was opened. */
  threadId: number
}

/** One piece of work: its sources, changes, decisions and commitments. */
export function RelatedWorkDetails(props: RelatedWorkDetailsProps) {
  const { context, threadId, isBusy, isRunning, actions, runChange } = props
  // `markReviewed` sends the highest `observation_id` of `changes`: 4, 9 and 7 give 9. Its button
  // is only rendered if there are changes, because `Math.max()` of nothing is -Infinity.
  const { links, changes_since_last_delivery: changes, decisions, commitments } = context
  return (
    <>
      <header>
        <h3>{context.title}</h3>
        <p>
          {context.scope === 'project' ? 'Shared project work' : 'Private work'} · Sources are
          checked when opened.
        </p>
        {!isLinkedToThread(context, threadId) && (
          <Button
            tone="primary"
            disabled={isBusy}
            onClick={() => runChange(() => actions.link(context))}
          >
            Continue this work in this conversation
          </Button>
        )}
      </header>
      <section>
        <h4>Linked sources</h4>
        {links.length === 0 && <p>No accessible linked sources.</p>}
        <List>
          {links.map((link) => {
            // The ID makes the name unique, so only the clicked row shows progress. `isRunning`
            // and `runChange` must get the same string, such as "unlink 12".
            const actionName = `unlink ${link.id}`
            return (
              <Row
                key={link.id}
                title={getLinkedWorkName(link, context)}
                note={link.kind}
                actions={
                  <Button
                    size="small"
                    tone="quiet"
                    busy={isRunning(actionName)}
                    hidesRow
                    disabled={isBusy}
                    onClick={() => runChange(() => actions.unlink(context, link), actionName)}
                  >
                    Unlink
                  </Button>
                }
              />
            )
          })}
        </List>
      </section>
      <Section title={`Recent changes (${changes.length})`}>
        {changes.map(({ observation_id: id, kind, source_id: source }) => (
          <p key={id}>
            {kind} {source} changed.
          </p>
        ))}
        {changes.length > 0 && (
          <Button disabled={isBusy} onClick={() => runChange(() => actions.markReviewed(context))}>
            Mark these changes reviewed
          </Button>
        )}
      </Section>
      <Section title={`Accepted decisions (${decisions.length})`}>
        {decisions.map(({ id, topic, quote }) => (
          <p key={id}>
            <strong>{topic}</strong>
            <br />
            {quote}
          </p>
        ))}
      </Section>
      <Section title={`Commitments (${commitments.length})`}>
        {commitments.map(({ id, text, state }) => (
          <p key={id}>
            {text} <small>{state.replaceAll('_', ' ')}</small>
          </p>
        ))}
        <p className="qv-related-work-note">
          Tell QV when a commitment is done, cancelled or waiting. A remembered commitment does not
          start a background job.
        </p>
      </Section>
    </>
  )
}
