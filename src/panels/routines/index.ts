export { CloudedPdfActions, RoutineFindingsReport, RoutineRunAttachments } from './pieces.tsx'
export { hasUsableResultsAfterLimit } from './report/partialRuns.ts'
export { readReportedResult } from './report/reportedResult.ts'
