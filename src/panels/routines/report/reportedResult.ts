import { flag, id, maybe, record, text, type Read } from '../../../lib/read.ts'

/** What a report tells of a result, wherever it is listed. */
export const reported = {
  memory_id: maybe(id),
  run_id: maybe(id),
  routine_name: text,
  created_at: text,
  can_manage: flag,
  archived_at: text,
  rendered_output: text,
  memory_value: text,
  summary: text,
  run_status: text,
  error_message: text,
}

/** One saved result with its report. */
export const readReportedResult = record(reported)

export type ReportedResult = Read<typeof readReportedResult>
