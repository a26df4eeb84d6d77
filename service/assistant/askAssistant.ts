import { dateTimeFromNow } from '../company/dates.ts'
import type { World } from '../world/world.ts'
import { createAssistantAnswer } from './assistant.ts'

/** Sends a message to the assistant and returns the text of its answer, for tests. */
export const askAssistant = (world: World, text: string, threadId = 1): string =>
  createAssistantAnswer({
    world,
    text,
    threadId,
    navigationToken: '',
    quickAction: '',
    files: [],
    missingFiles: [],
  }).text

/**
 * A workday about two weeks from now on which the sample calendar is empty, for example "January
 * 7".
 */
export const FREE_DAY = formatWorkdayInTwoWeeks()

function formatWorkdayInTwoWeeks(): string {
  const day = new Date(dateTimeFromNow(14))
  const isWeekend = day.getDay() % 6 === 0
  if (isWeekend) day.setDate(day.getDate() + 2)
  return day.toLocaleDateString('en-US', { month: 'long', day: 'numeric' })
}
