import type { UiEvent } from '../../lib/uiEvents.ts'
import { MY_COMPANY, type Destination } from './destinations.ts'
import { readRunId } from './readRunId.ts'

type NamedDestination = Destination | ((event: UiEvent) => Destination)

/**
 * Dialogs and panels that the assistant can open, by the names that it uses for them. Only includes
 * panels that open with a target, such as a tab. Other panels define their name in `panel.ts`.
 */
export const ASSISTANT_NAMES: Readonly<Record<string, NamedDestination>> = {
  email_inbox({ run_uuid: run }) {
    const runUuid = readRunId(run)
    return { panel: 'email_inbox', target: runUuid ? { runUuid } : {} }
  },
  my_company: MY_COMPANY,
  profile: ({ tab }) => ({
    panel: 'profile',
    target: typeof tab === 'string' && tab ? { initialTab: tab } : {},
  }),
  report_bug: ({ description }) => ({
    name: 'bug_report',
    description: typeof description === 'string' ? description : '',
  }),
  tour: { name: 'setup_wizard' },
  logout: { name: 'logout' },
}
