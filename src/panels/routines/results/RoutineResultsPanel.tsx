import type { PanelProps } from '../../../kit/panels/index.ts'
import { PanelFrame } from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import { OpenedRoutineResult } from './OpenedRoutineResult.tsx'
import type { RoutineResultsPage } from './results.ts'
import { RoutineResults } from './RoutineResults.tsx'
import { useRoutineResults } from './useRoutineResults.ts'

export interface RoutineResultsPanelProps extends PanelProps {
  onFiles: () => void
}

/** The results of all routines in a separate panel. */
export default function RoutineResultsPanel({ onFiles, ...frame }: RoutineResultsPanelProps) {
  const resultsState = useRoutineResults()
  if (resultsState.opened)
    return <OpenedRoutineResult {...frame} resultsState={resultsState} onFiles={onFiles} />
  const { data, isPreviousData } = resultsState.list
  return (
    <PanelFrame
      {...frame}
      toolGroup="automation"
      icon="refresh"
      title="Routine Results"
      note={data && !isPreviousData ? describeShownRoutineResults(data) : undefined}
      noteLabel="Routine findings information"
    >
      <RoutineResults resultsState={resultsState} />
    </PanelFrame>
  )
}

function describeShownRoutineResults({ stats, pagination }: RoutineResultsPage): string {
  const { first_item, last_item, total } = pagination
  const shown =
    total > 0 ? `showing ${first_item}–${last_item} of ${formatCount(total)}` : 'no findings yet'
  return `Cross-routine chronological feed · ${stats.routines_producing} routines contributing · ${shown}`
}
