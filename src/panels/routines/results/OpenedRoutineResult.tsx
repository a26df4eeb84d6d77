import type { PanelProps } from '../../../kit/panels/index.ts'
import RoutineFindingsReport from '../report/RoutineFindingsReport.tsx'
import type { Results } from './useRoutineResults.ts'

interface ResultReportProps extends PanelProps {
  results: Results
  onFiles: () => void
}

/** Shows the report of the result that the user has opened, in place of the list of results. */
export function OpenedRoutineResult({ results, onFiles, ...frame }: ResultReportProps) {
  const { opened, action } = results
  if (!opened) return null
  return (
    <RoutineFindingsReport
      {...frame}
      detail={opened}
      backLabel="Back to Routine Results"
      onBack={results.close}
      onOpenFiles={onFiles}
      onDelete={() => void results.toggleArchived(opened)}
      busy={action.isBusy(`result ${opened.memory_id}`)}
      error={action.error}
    />
  )
}
