import { useIsPhone } from '../../kit/ui/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { toFields } from '../../lib/read.ts'
import { DashboardSettingsButton } from '../DashboardSettingsButton.tsx'
import { QuickActionsGrid } from '../QuickActionsGrid.tsx'
import { useDashboard, useHome } from '../useHome.ts'

/** Buttons for common requests, shown on start pages without other modules. */
export default function QuickPrompts({ canConfigure }: { canConfigure: boolean }) {
  const isPhone = useIsPhone()
  const { host, configure } = useHome()
  const capabilities = toFields(useDashboard(({ sections }) => sections?.capabilities))
  const { open, prefill } = host
  const createFileAction = (mode: string) => () =>
    emitAppEvent('quorvin:dashboard-file-action', { mode })
  const createAction = (label: string, run: () => void, isAvailable: unknown = true) => ({
    label,
    run,
    isAvailable: Boolean(isAvailable),
  })
  const actions = [
    createAction(
      'Create image',
      () => prefill('Generate an image of '),
      capabilities['image_generation'],
    ),
    createAction(
      'Create video',
      () => prefill('Create a video about '),
      capabilities['video_generation'],
    ),
    createAction('Deep Research', () => emitAppEvent('quorvin:select-deep-research')),
    createAction('Set Reminder', () => prefill('Set a reminder for ')),
    createAction('Upload File', createFileAction('upload'), isPhone),
    createAction('Read file', createFileAction('attach')),
    createAction('Search web', () => emitAppEvent('quorvin:select-web-search')),
    createAction('Tutorials', () => open('tutorials')),
    createAction('Help Guide', () => open('help')),
    createAction('Prompt Library', () => emitAppEvent('quorvin:open-prompt-library')),
  ]
  return (
    <section aria-label="Quick Actions" data-qv-new-chat-phone={isPhone || undefined}>
      <QuickActionsGrid
        actions={actions}
        headerAction={canConfigure && <DashboardSettingsButton onClick={configure} />}
      />
    </section>
  )
}
