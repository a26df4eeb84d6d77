export { plainReportText } from './reportText.ts'
export { isPartialRoutineRun } from './runs.ts'
