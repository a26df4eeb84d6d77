import {
  list,
  optional,
  number,
  object,
  text,
  textId,
  withDefault,
  type Read,
} from '../../../lib/read.ts'
import { createRetryIdStore } from '../../../lib/retryIds.ts'
import { calendarRequest, createCalendarWithRequestKey } from '../calendar.ts'

export interface DestinationContext {
  kind: 'primary' | 'goal' | 'plan' | 'project'
  /**
   * Id of the goal, plan or project whose calendar is chosen. Empty for the user's primary
   * calendar.
   */
  id: string
}

const readChoice = object({ source_key: textId, name: text })

const readDestinations = object({
  choices: list(readChoice),
  selection: optional(object({ source_key: textId, revision: number })),
  primary: optional(readChoice),
  timezone: withDefault(textId, 'UTC'),
  /** Error messages for calendars that couldn't be listed. */
  errors: list((error) => error ?? ''),
  message: text,
})
/** The calendars that can be chosen, with the saved choice. */
export type CalendarDestinationChoice = Read<typeof readDestinations>

export const loadCalendarChoices = (
  { kind, id }: DestinationContext,
  shouldSkipCache: boolean,
  signal: AbortSignal,
) =>
  calendarRequest('/destinations', {
    query: { context_kind: kind, context_id: id, ...(shouldSkipCache && { fresh: 1 }) },
    errorMessageSources: ['message', 'error'],
    signal,
    read: readDestinations,
  })

/**
 * Returns functions that save which calendar a goal, plan or project uses, or which one is the
 * user's primary calendar. They can also create a new calendar for it.
 */
export function buildDestinationActions() {
  // Keep the request ID after an error, so that a retry doesn't create the calendar again. Only
  // selecting the new calendar may have failed.
  const retryIds = createRetryIdStore({ neverExpires: true, shouldKeepId: () => true })

  const saveDestination = (
    { kind, id }: DestinationContext,
    source_key: string,
    revision: number,
  ) =>
    calendarRequest('/destinations', {
      method: 'PUT',
      json: { context_kind: kind, context_id: id, source_key, revision },
      errorMessageSources: ['message', 'error'],
    })

  return {
    select: saveDestination,
    /**
     * Creates a calendar and selects it. If only selecting it fails, trying again with the same
     * name selects the calendar instead of creating a second one.
     */
    createAndSelect(
      context: DestinationContext,
      newName: string,
      timezone: string,
      revision: number,
    ) {
      const { kind, id } = context
      const calendar = {
        provider: 'qv' as const,
        calendar_type: kind === 'primary' ? ('personal' as const) : kind,
        ...(kind !== 'primary' && { link_id: id }),
        name: newName.trim(),
        timezone,
      }
      return retryIds.send('calendar', calendar, async (request_key) => {
        const created = await createCalendarWithRequestKey({ ...calendar, request_key })
        await saveDestination(context, `qv:${created.id}`, revision)
      })
    },
  }
}

/** Returns a message with which the user asks the assistant to schedule a goal, plan or project. */
export const getSchedulePromptForAssistant = (
  { kind, id }: DestinationContext,
  name: string,
): string =>
  `Help me schedule my saved ${kind} ${JSON.stringify(name)} (ID ${id}) using its saved calendar choice. Read the ${kind} and its calendar destination first. Ask only for missing dates, times or duration; then use the existing scheduling tools. Do not create duplicate events.`
