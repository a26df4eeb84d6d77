import { useRef, useState } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  Button,
  DialogFooter,
  IconButton,
  List,
  ModalDialog,
  Notice,
  Row,
  Section,
  SelectField,
  Skeleton,
} from '../../../kit/ui/index.ts'
import { formatDate } from '../../../lib/time.ts'
import {
  loadWorkRelatedToThread,
  createRelatedWorkActions,
  type RelatedWork,
} from './relatedWork.ts'
import { RelatedWorkDetails, type RelatedWorkChangeProps } from './RelatedWorkDetails.tsx'
import './related-work.css'

/**
 * Dialog that shows what the assistant remembers about work that spans several conversations, and
 * how the user wants it done.
 */
export default function RelatedWorkDialog({ dialog, onClose }: DialogProps<'related_work'>) {
  const { threadId } = dialog
  const { work, selectedId, selectWork, runChange, isBusy, isRunning, error, reload } =
    useRelatedWork(threadId)
  const actions = createRelatedWorkActions(threadId)
  return (
    <ModalDialog
      icon="link"
      title="Related work"
      className="qv-related-work"
      closeLabel="Close related work"
      actions={
        <IconButton
          icon="refresh"
          label="Refresh related work"
          disabled={!work && !error}
          busy={isBusy}
          onClick={reload}
        />
      }
      onClose={onClose}
    >
      <div aria-busy={isBusy}>
        {!work && !error && <Skeleton label="Loading related work…" />}
        {work && (
          <>
            <SelectField
              label="Work to continue"
              value={selectedId}
              options={getRelatedWorkOptions(work)}
              disabled={isBusy}
              onChange={selectWork}
            />
            {work.current && (
              <RelatedWorkDetails
                context={work.current}
                threadId={threadId}
                isBusy={isBusy}
                isRunning={isRunning}
                actions={actions}
                runChange={runChange}
              />
            )}
            <Preferences
              preferences={work.working_preferences}
              isBusy={isBusy}
              isRunning={isRunning}
              actions={actions}
              runChange={runChange}
            />
          </>
        )}
      </div>
      {error && (
        <DialogFooter>
          <Notice tone="error" retryLabel="Retry" retrying={isBusy} onRetry={reload}>
            {error}
          </Notice>
        </DialogFooter>
      )}
    </ModalDialog>
  )
}

/**
 * Loads one piece of work at a time. The previous one stays visible until the next one has loaded,
 * but the menu shows the user's choice right away (`selectedId`).
 */
function useRelatedWork(threadId: number) {
  // Empty if the service should select the work. This isn't part of the key, because `useLoad` would
  // hide the previous work if loading the next one fails. It's a ref, because `reload` uses it before
  // the next render.
  const idToLoad = useRef('')
  const work = useLoad(['related-work', threadId], (signal) =>
    loadWorkRelatedToThread(threadId, idToLoad.current || null, signal),
  )
  const action = useActionRunner()
  const loadWork = (id: string) => {
    action.clearError()
    idToLoad.current = id
    return work.reload()
  }

  const displayedId = String(work.data?.current?.id ?? '')
  /** The user's choice, until it has loaded. Null if nothing is loading, or if loading has failed. */
  const [pendingId, setPendingId] = useState<string | null>(null)
  async function selectWork(id: string) {
    setPendingId(id)
    await loadWork(id)
    setPendingId(null)
  }

  return {
    work: work.data,
    selectedId: pendingId ?? displayedId,
    isBusy: work.refreshing || action.busy,
    /** Whether the change with this name is running. */
    isRunning: action.isBusy,
    error: action.error ?? work.error,
    selectWork: (id: string) => void selectWork(id),
    reload: () => void loadWork(displayedId),
    /** Changes the displayed work, and then reloads it. */
    runChange(change: () => Promise<unknown>, name = 'change') {
      work.clearError()
      void action.run(name, async () => {
        await change()
        await loadWork(displayedId)
      })
    },
  }
}

function getRelatedWorkOptions({ current, available_contexts: contexts }: RelatedWork) {
  const choices = contexts.map(({ id, title }) => ({ value: String(id), label: title }))
  const emptyLabel = choices.length > 0 ? 'Choose…' : 'No related work yet'
  return current ? choices : [{ value: '', label: emptyLabel }, ...choices]
}

interface PreferencesProps extends RelatedWorkChangeProps {
  preferences: RelatedWork['working_preferences']
}

const Preferences = (props: PreferencesProps) => {
  const { preferences, isBusy, isRunning, actions, runChange } = props
  return (
    <Section title={`Working preferences (${preferences.length})`}>
      <List>
        {preferences.map(({ id, text, expires_at: until }) => {
          const actionName = `forget ${id}`
          return (
            <Row
              key={id}
              title={text}
              note={until && `Until ${formatDate(until) || until}`}
              actions={
                <Button
                  size="small"
                  tone="quiet"
                  busy={isRunning(actionName)}
                  hidesRow
                  disabled={isBusy}
                  onClick={() => runChange(() => actions.forget(id), actionName)}
                >
                  Forget
                </Button>
              }
            />
          )
        })}
      </List>
      <p className="qv-related-work-note">
        Tell QV how you want it to work. These preferences do not authorize actions.
      </p>
    </Section>
  )
}
