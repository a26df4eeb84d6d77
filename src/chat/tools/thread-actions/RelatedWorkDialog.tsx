import { startTransition, useOptimistic, useRef } from 'react'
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
import { RelatedWorkDetails } from './RelatedWorkDetails.tsx'
import './related-work.css'

/**
 * Dialog that shows what the assistant remembers about work that spans several conversations, and
 * how the user wants it done.
 */
export default function RelatedWorkDialog({ dialog, onClose }: DialogProps<'related_work'>) {
  const { threadId } = dialog
  const { work, selectedId, selectWork, runChange, isBusy, isRemoving, error, retry } =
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
          onClick={retry}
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
                isRemoving={isRemoving}
                actions={actions}
                runChange={runChange}
              />
            )}
            <Preferences
              preferences={work.working_preferences}
              isBusy={isBusy}
              isRemoving={isRemoving}
              onForget={(id) => runChange(() => actions.forget(id), `preference ${id}`)}
            />
          </>
        )}
      </div>
      {error && (
        <DialogFooter>
          <Notice tone="error" retryLabel="Retry" retrying={isBusy} onRetry={retry}>
            {error}
          </Notice>
        </DialogFooter>
      )}
    </ModalDialog>
  )
}

/**
 * Loads one piece of work at a time. The previous one stays visible until the next one has loaded.
 */
function useRelatedWork(threadId: number) {
  const requestedId = useRef('')
  const { data, refreshing, reload, ...loaded } = useLoad(['related-work', threadId], (signal) =>
    loadWorkRelatedToThread(threadId, requestedId.current || null, signal),
  )
  const action = useActionRunner()
  const displayedId = String(data?.current?.id ?? '')
  // Show the user's choice right away. If it can't be loaded, the menu returns to `displayedId`.
  const [selectedId, setSelectedId] = useOptimistic(displayedId)
  const loadSelectedWork = (contextId: string) => {
    action.clearError()
    requestedId.current = contextId
    return reload()
  }
  return {
    work: data,
    /** ID of the selected piece of work, even before it has loaded. */
    selectedId,
    isBusy: refreshing || action.busy,
    isRemoving: (name: string) => action.isBusy(`remove ${name}`),
    error: action.error ?? loaded.error,
    selectWork: (contextId: string) =>
      startTransition(async () => {
        setSelectedId(contextId)
        await loadSelectedWork(contextId)
      }),
    retry: () => void loadSelectedWork(displayedId),
    /**
     * Runs a change of the displayed work. If the change removes an entry, `removedEntry`
     * identifies that entry.
     */
    runChange(change: () => Promise<unknown>, removedEntry?: string) {
      loaded.clearError()
      const name = removedEntry === undefined ? 'change' : `remove ${removedEntry}`
      void action.run(name, async () => {
        await change()
        await loadSelectedWork(displayedId)
      })
    },
  }
}

function getRelatedWorkOptions({ current, available_contexts: contexts }: RelatedWork) {
  const choices = contexts.map(({ id, title }) => ({ value: String(id), label: title }))
  const emptyLabel = choices.length > 0 ? 'Choose…' : 'No related work yet'
  return current ? choices : [{ value: '', label: emptyLabel }, ...choices]
}

interface PreferencesProps {
  preferences: RelatedWork['working_preferences']
  isBusy: boolean
  isRemoving: (name: string) => boolean
  onForget: (id: string | number) => void
}

const Preferences = ({ preferences, isBusy, isRemoving, onForget }: PreferencesProps) => (
  <Section title={`Working preferences (${preferences.length})`}>
    <List>
      {preferences.map(({ id, text, expires_at: until }) => (
        <Row
          key={id}
          title={text}
          note={until && `Until ${formatDate(until) || until}`}
          actions={
            <Button
              size="small"
              tone="quiet"
              busy={isRemoving(`preference ${id}`)}
              hidesRow
              disabled={isBusy}
              onClick={() => onForget(id)}
            >
              Forget
            </Button>
          }
        />
      ))}
    </List>
    <p className="qv-related-work-note">
      Tell QV how you want it to work. These preferences do not authorize actions.
    </p>
  </Section>
)
