import { randomUUID } from 'node:crypto'
import type { UiEvent } from '../../src/lib/uiEvents.ts'
import type { Answer, Turn } from './answer.ts'

/**
 * Creates the event that makes the app open a panel. `panel` is the name that the service uses for
 * it.
 */
export const createOpenPanelEvent = (
  { threadId, navigationToken }: Turn,
  panel: string,
): UiEvent => ({
  type: 'workspace_open',
  thread_id: threadId,
  panel,
  navigation_token: navigationToken,
})

/** Creates the event that makes panels reload a record. */
export const createResourceChangedEvent = (panel: string, id: number): UiEvent => ({
  type: 'resource_changed',
  operation_id: randomUUID(),
  panels: [panel],
  resource_id: id,
})

/** Combines several answers to the same message. Only the first one can open a panel. */
export const combineAnswers = ([first, ...others]: readonly Answer[]): Answer => ({
  ...first,
  text: [first, ...others].map((it) => it?.text).join('\n\n'),
  events: [
    ...(first?.events ?? []),
    ...others.flatMap(({ events = [] }) =>
      events.filter(({ type }) => type === 'resource_changed'),
    ),
  ],
})
