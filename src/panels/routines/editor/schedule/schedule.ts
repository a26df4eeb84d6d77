import { toTextOrEmpty, type Fields } from '../../../../lib/read.ts'
import { deviceTimeZone, formatLocalIsoDate } from '../../../../lib/time.ts'
import {
  buildScheduleCron,
  FREQUENCIES,
  parseScheduleCron,
  type CronSchedule,
  type ScheduleFrequency,
} from './cron.ts'
import { readTriggerPhrases } from './triggerPhrases.ts'

type TriggerType = 'chat' | 'schedule' | 'manual'

/** What starts a routine (such as a schedule or a phrase in the chat), and when. */
export interface Trigger extends CronSchedule {
  trigger_type: TriggerType
  /** Date of the first run, such as "2026-12-22", if the routine runs every two weeks. */
  schedule_start_date: string
  schedule_month_day: number
  schedule_timezone: string
  schedule_cron: string
  /** The phrases that start the routine when they are used in the chat. */
  trigger_aliases: readonly string[]
  /**
   * Stored schedule settings that the editor has no fields for, such as two runs a day. They are
   * kept until the user changes the schedule.
   */
  custom_trigger: Readonly<Record<string, unknown>> | null
}

const DEFAULT_TIME_ZONE = 'America/Los_Angeles'
/** Every day at 8:00. */
const DEFAULT_CRON = '0 8 * * *'

export const getDefaultRoutineTrigger = (): Trigger => ({
  trigger_type: 'manual',
  schedule_frequency: 'daily',
  schedule_time: '08:00',
  schedule_days: [1],
  schedule_hourly_minute: 0,
  schedule_start_date: formatLocalIsoDate(new Date()),
  schedule_month_day: 1,
  schedule_timezone: deviceTimeZone() || DEFAULT_TIME_ZONE,
  schedule_cron: DEFAULT_CRON,
  trigger_aliases: [],
  custom_trigger: null,
})

/**
 * Returns the settings of a routine's trigger that the service stores in addition to the cron
 * expression.
 */
export function buildTriggerConfig(trigger: Trigger): Readonly<Record<string, unknown>> {
  const { trigger_type, schedule_frequency: frequency, schedule_timezone: timezone } = trigger
  if (trigger_type === 'chat') return { aliases: trigger.trigger_aliases }
  if (trigger_type === 'manual') return {}
  if (trigger.custom_trigger) return trigger.custom_trigger
  return {
    schedule_version: 1,
    frequency,
    ...(frequency === 'biweekly' && { timezone, start_date: trigger.schedule_start_date }),
    ...(frequency === 'monthly' && { timezone, month_day: trigger.schedule_month_day }),
    time: trigger.schedule_time,
    ...(frequency === 'weekly' && { days: trigger.schedule_days }),
    ...(frequency === 'hourly' && { hourly_minute: trigger.schedule_hourly_minute }),
  }
}

/**
 * Returns the changes to the schedule if the user selects another frequency. Also sets the start
 * date to today, unless the user has chosen one. The date in the form may be outdated, because it
 * is from when the editor was opened.
 */
export function getFrequencyChanges(
  schedule_frequency: ScheduleFrequency,
  trigger: Trigger,
  savedTrigger: Trigger,
): Partial<Trigger> {
  const hasChosenStartDate =
    savedTrigger.schedule_frequency === 'biweekly' ||
    trigger.schedule_start_date !== savedTrigger.schedule_start_date
  if (hasChosenStartDate) return { schedule_frequency }
  return { schedule_frequency, schedule_start_date: formatLocalIsoDate(new Date()) }
}

/**
 * Returns the changed schedule of a routine with its new cron expression. Drops stored settings for
 * which the editor has no fields.
 */
export function getScheduleChangesWithCron(
  trigger: Trigger,
  changes: Partial<Trigger>,
): Partial<Trigger> {
  const schedule_cron = buildScheduleCron({ ...trigger, ...changes })
  return { ...changes, schedule_cron, custom_trigger: null }
}

/**
 * Reads what starts a stored routine. `config` contains the additional settings that
 * `buildTriggerConfig` returns.
 */
export function readRoutineTrigger(routine: Fields, config: Fields): Trigger {
  const type = routine['trigger_type']
  const storedCron = toTextOrEmpty(config['cron']) || toTextOrEmpty(routine['trigger_cron'])
  const schedule = readSchedule(config, storedCron || DEFAULT_CRON)
  const cron = buildScheduleCron(schedule)
  // If the editor's fields result in another cron expression, they can't represent this schedule.
  const hasUnsupportedSchedule = type === 'schedule' && storedCron !== '' && storedCron !== cron
  return {
    trigger_type: type === 'chat' || type === 'schedule' ? type : 'manual',
    ...schedule,
    schedule_start_date: toTextOrEmpty(config['start_date']) || formatLocalIsoDate(new Date()),
    schedule_month_day: Number(config['month_day']) || 1,
    schedule_timezone: toTextOrEmpty(config['timezone']) || DEFAULT_TIME_ZONE,
    schedule_cron: storedCron || cron,
    trigger_aliases: readTriggerPhrases(routine, config),
    custom_trigger: hasUnsupportedSchedule ? config : null,
  }
}

/** Reads the schedule from the config. What it doesn't contain is taken from the cron expression. */
function readSchedule(config: Fields, cron: string): CronSchedule {
  const cronSchedule = parseScheduleCron(cron)
  const frequency = config['frequency'] ?? cronSchedule.schedule_frequency
  const days = config['days'] ?? cronSchedule.schedule_days
  const hourlyMinute = config['hourly_minute'] ?? cronSchedule.schedule_hourly_minute
  return {
    schedule_frequency: FREQUENCIES.find(({ value }) => value === frequency)?.value ?? 'daily',
    schedule_time: toTextOrEmpty(config['time']) || cronSchedule.schedule_time,
    schedule_days: Array.isArray(days) ? days.map(Number) : [],
    schedule_hourly_minute: Number(hourlyMinute) || 0,
  }
}

/** Describes the schedule in one line. */
export function describeRoutineSchedule(trigger: Trigger): string {
  const { schedule_frequency: frequency, schedule_time: time, schedule_timezone: zone } = trigger
  if (frequency === 'biweekly')
    return `Every two weeks from ${trigger.schedule_start_date} at ${time} · ${zone}`
  if (frequency === 'monthly')
    return `Monthly on day ${trigger.schedule_month_day} at ${time} · ${zone}`
  return `cron: ${trigger.schedule_cron}`
}
