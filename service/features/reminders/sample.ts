/*
 * Builds the example reminders that fill the table in reminders.ts: single, repeating, paused and
 * already delivered ones. Each entry holds just the fields that matter to it, and reminders()
 * completes its schedule before the table receives it.
 */
import { CUSTOMERS } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'
import type { StoredReminder } from './reminders.ts'

/**
 * Taken by position, so reordering CUSTOMERS changes the names in the messages below.
 */
const [whitfield, milton] = CUSTOMERS

/**
 * Omit is needed because intersecting with the full schedule type would still demand all its
 * required fields.
 */
type Sample = Partial<Omit<StoredReminder, 'schedule'>> & {
  /**
   * Spread over the default schedule in reminders(), so the yearly sample, which sets just
   * frequency and start, gets its interval from there.
   */
  schedule?: Partial<StoredReminder['schedule']>
}

/**
 * Creates the sample reminders, with times relative to the current time. The reminder that is
 * already due is sent by email, because it would otherwise appear in the first conversation.
 */
export const createSampleReminders = (): Sample[] => [
  {
    message: 'Send the insurance papers to Milton Bakery',
    remind_at: getIsoTimeMinutesAgo(20),
    delivery_type: 'email',
  },
  { message: `Call ${whitfield.name} about the quote`, remind_at: getIsoTimeMinutesAgo(-40) },
  {
    message: 'Order the chimney flashing',
    remind_at: dateTimeFromNow(2, '08:30'),
    delivery_type: 'internal',
  },
  {
    message: 'Write the invoices',
    resource_kind: 'series',
    schedule: {
      frequency: 'weeks',
      interval: 2,
      weekdays: [5],
      start: `${dateFromNow(-14)}T16:00`,
    },
  },
  {
    message: 'Check the ladders',
    resource_kind: 'series',
    series_status: 'paused',
    schedule: { frequency: 'months', month_mode: 'last', start: `${dateFromNow(-60)}T07:00` },
  },
  {
    message: `${milton.name}’s birthday`,
    resource_kind: 'series',
    anchor_date_id: 7,
    schedule: { frequency: 'years', start: `${dateFromNow(36)}T09:00` },
  },
  {
    message: 'Thank Priya for the referral',
    remind_at: dateTimeFromNow(-1, '16:00'),
    delivered_at: dateTimeFromNow(-1, '16:00'),
  },
]
