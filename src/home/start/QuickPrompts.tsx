import { useIsPhone } from '../../kit/ui/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { toObjectOrEmpty } from '../../lib/read.ts'
import { DashboardSettingsButton } from '../DashboardSettingsButton.tsx'
import { QuickActionsGrid } from '../QuickActionsGrid.tsx'
import { useDashboard, useHome } from '../useHome.ts'

/** Buttons for common requests, shown on start pages without other modules. */
export default function QuickPrompts({ canConfigure }: { canConfigure: boolean }) {
  const isPhone = useIsPhone()
  const { host, configure } = useHome()
  const capabilities = toObjectOrEmpty(useDashboard(({ sections }) => sections?.capabilities))
  const { open, prefill } = host
  const createFileActionHandler = (mode: string) => () =>
    emitAppEvent('quorvin:dashboard-file-action', { mode })
  const createQuickAction = (label: string, run: () => void, isAvailable: unknown = true) => ({
    label,
    run,
    isAvailable: Boolean(isAvailable),
  })
  const actions = [
    createQuickAction(
      'Create image',
      () => prefill('Generate an image of '),
      capabilities['image_generation'],
    ),
    createQuickAction(
      'Create video',
      () => prefill('Create a video about '),
      capabilities['video_generation'],
    ),
    createQuickAction('Deep Research', () => emitAppEvent('quorvin:select-deep-research')),
    createQuickAction('Set Reminder', () => prefill('Set a reminder for ')),
    createQuickAction('Upload File', createFileActionHandler('upload'), isPhone),
    createQuickAction('Read file', createFileActionHandler('attach')),
    createQuickAction('Search web', () => emitAppEvent('quorvin:select-web-search')),
    createQuickAction('Tutorials', () => open('tutorials')),
    createQuickAction('Help Guide', () => open('help')),
    createQuickAction('Prompt Library', () => emitAppEvent('quorvin:open-prompt-library')),
  ]
  return (
    <section aria-label="Quick Actions" data-qv-new-chat-phone={isPhone || undefined}>
      <QuickActionsGrid
        actions={actions.filter(({ isAvailable }) => isAvailable)}
        headerAction={canConfigure && <DashboardSettingsButton onClick={configure} />}
      />
    </section>
  )
}
