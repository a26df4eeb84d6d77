export { CloudedPdfActions, RoutineFindingsReport, RoutineRunAttachments } from './pieces.tsx'
export { isPartialRoutineRun } from './report/partialRuns.ts'
export { readReportedResult } from './report/reportedResult.ts'
