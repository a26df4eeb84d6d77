import type { PanelProps } from '../../../kit/panels/index.ts'
import RoutineFindingsReport from '../report/RoutineFindingsReport.tsx'
import type { Results } from './useRoutineResults.ts'

interface ResultReportProps extends PanelProps {
  resultsState: Results
  onFiles: () => void
}

/** Shows the report of the result that the user has opened, in place of the list of results. */
export function OpenedRoutineResult({ resultsState, onFiles, ...frame }: ResultReportProps) {
  const { opened, action } = resultsState
  if (!opened) return null
  return (
    <RoutineFindingsReport
      {...frame}
      detail={opened}
      backLabel="Back to Routine Results"
      onBack={resultsState.close}
      onOpenFiles={onFiles}
      onDeleteOrRestore={() => void resultsState.toggleArchived(opened)}
      busy={action.isBusy(`result ${opened.memory_id}`)}
      error={action.error}
    />
  )
}
