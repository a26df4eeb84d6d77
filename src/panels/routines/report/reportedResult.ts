import { flag, id, optional, object, text, type Read } from '../../../lib/read.ts'

/** Parsers for the fields of a routine result that its full report displays. */
export const reportFields = {
  memory_id: optional(id),
  run_id: optional(id),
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

export const readReportedResult = object(reportFields)

export type ReportedResult = Read<typeof readReportedResult>
