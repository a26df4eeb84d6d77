import type { UiEvent } from '../../lib/uiEvents.ts'
import type { Place } from './places.ts'
import { readRunId } from './readRunId.ts'

type NamedPlace = Place | ((event: UiEvent) => Place)

/**
 * How the assistant calls what it opens, where a registration can't say so: names that tell more than
 * the panel, dialogs, and panels still to come.
 */
export const SERVER_NAMES: Readonly<Record<string, NamedPlace>> = {
  email_inbox: ({ run_uuid: run }) => ({
    panel: 'email_inbox',
    on: { runUuid: readRunId(run) },
  }),
  profile: ({ tab }) => ({
    panel: 'profile',
    on: { initialTab: typeof tab === 'string' && tab ? tab : 'profile' },
  }),
  report_bug: ({ description }) => ({
    name: 'bug_report',
    description: typeof description === 'string' ? description : '',
  }),
  tour: { name: 'setup_wizard' },
  logout: { name: 'logout' },
}
