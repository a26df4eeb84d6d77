export { CloudedPdfActions, RoutineFindingsReport, RoutineRunAttachments } from './pieces.tsx'
export { isPartialRoutineRun } from './report/partialRuns.ts'
export { plainReportText } from './report/reportText.ts'
export { readReportedResult } from './report/reportedResult.ts'
