import { useLoad, type Action } from '../../../kit/data/index.ts'
import { Button, confirmAction, Notice } from '../../../kit/ui/index.ts'
import { loadWorkerMergeSuggestions, mergeWorkers } from '../requests.ts'
import type { TimeWorker } from '../time.ts'

interface MergeSuggestionsProps {
  /** The name that the user has typed for a new worker. */
  name: string
  workers: readonly TimeWorker[]
  action: Action
  /** Called after the name was merged into an existing worker, also in past time entries. */
  onMerged: () => Promise<unknown>
  /** Called with the name of the existing worker that the user has selected instead. */
  onUse: (existingWorker: string) => void
  onKeep: () => void
}

/**
 * Suggests existing workers that a newly entered name may refer to. Disappears when the name
 * changes.
 */
export function WorkerMergeSuggestions(props: MergeSuggestionsProps) {
  const { name, workers, action, onMerged, onUse, onKeep } = props
  const isExistingWorker = workers.some(
    ({ display_name }) => display_name.toLowerCase() === name.toLowerCase(),
  )
  const similarWorkers = useLoad(
    ['worker like', name],
    (signal) => loadWorkerMergeSuggestions(name, signal),
    {
      enabled: name.length >= 2 && !isExistingWorker,
    },
  )
  const suggestions = similarWorkers.data ?? []
  // The suggestions may have loaded before the name was saved as that of a worker.
  if (isExistingWorker || suggestions.length === 0) return null

  const confirmAndMergeWorkers = (targetWorker: (typeof suggestions)[number]) => {
    const question = `Merge "${name}" into "${targetWorker.display_name}"? All past time entries will be re-pointed.`
    if (!confirmAction(question)) return
    void action.run('merge', async () => {
      await mergeWorkers(name, targetWorker.id)
      onUse(targetWorker.display_name)
      await onMerged()
    })
  }
  return (
    <Notice tone="warning" className="qv-field-wide">
      <strong>Did you mean an existing worker?</strong>
      <ul className="qv-time-suggestions">
        {suggestions.map((worker) => (
          <li key={worker.id}>
            <Button
              size="small"
              title="Use this worker name instead"
              onClick={() => onUse(worker.display_name)}
            >
              Use "{worker.display_name}"
            </Button>
            <Button
              size="small"
              tone="quiet"
              title={`Merge all entries from "${name}" into "${worker.display_name}"`}
              busy={action.isBusy('merge')}
              onClick={() => confirmAndMergeWorkers(worker)}
            >
              Merge
            </Button>
          </li>
        ))}
      </ul>
      <Button size="small" tone="quiet" onClick={onKeep}>
        Keep as new
      </Button>
    </Notice>
  )
}
