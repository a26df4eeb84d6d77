import type { EmailSection } from '../records.ts'

/** What the monitoring of the inboxes has recorded for the user. */
export interface EmailActivity {
  items: EmailItem[]
  accounts: MonitoredAccount[]
  to_review?: number
  review_available?: boolean
  monitoring_available?: boolean
  /** There is more than the list holds. */
  limited?: boolean
  error?: string | null
  refreshed_at?: string | null
  working_state?: {
    sources?: {
      connection_uuid: string
      label: string
      last_checked_at?: string | null
      status?: string
    }[]
    next_scheduled_at?: string | null
    schedule_note?: string | null
  } | null
  /** Newer than the dashboard's own section. */
  email?: Partial<EmailSection> | null
}

export interface EmailItem {
  id: number | string
  from: string
  subject: string
  excerpt?: string | null
  occurred_at?: string | null
  reasons?: string[]
  account_labels?: string[]
  urgent?: boolean
  reviewed?: boolean
  request_id?: number | null
  request_type?: string | null
  source_url?: string | null
}

export interface MonitoredAccount {
  uuid: string
  watch_count?: number
  state?: string
  message?: string | null
  last_checked_at?: string | null
}
