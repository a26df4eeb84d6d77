import { randomUUID } from 'node:crypto'
import type { UiEvent } from '../../src/lib/uiEvents.ts'
import type { Answer, Turn } from './answer.ts'

/** Opens a panel, by the service's name for it. */
export const openPanel = ({ threadId, navigationToken }: Turn, panel: string): UiEvent => ({
  type: 'workspace_open',
  thread_id: threadId,
  panel,
  navigation_token: navigationToken,
})

/** Makes the panels that show a record reload it. */
export const createChangeEvent = (panel: string, id: number): UiEvent => ({
  type: 'resource_changed',
  operation_id: randomUUID(),
  panels: [panel],
  resource_id: id,
})

/** Combines several answers to the same message. The panel only opens once. */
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
