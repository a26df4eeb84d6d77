export { CloudedPdfActions, RoutineFindingsReport, RoutineRunAttachments } from './pieces.tsx'
export { isUsableDespiteLimit } from './report/isUsableDespiteLimit.ts'
export { readReportedResult } from './report/reportedResult.ts'
