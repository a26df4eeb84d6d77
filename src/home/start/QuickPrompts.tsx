import { useIsPhone } from '../../kit/ui/index.ts'
import { announce } from '../../lib/events.ts'
import { fieldsOf } from '../../lib/read.ts'
import { DashboardSettingsButton } from '../DashboardSettingsButton.tsx'
import { QuickActionsGrid } from '../QuickActionsGrid.tsx'
import { useDashboard, useHome } from '../useHome.ts'

/** Common requests for starting a conversation. */
export default function QuickPrompts({ canConfigure }: { canConfigure: boolean }) {
  const isPhone = useIsPhone()
  const { host, configure } = useHome()
  const canMake = fieldsOf(useDashboard(({ sections }) => sections?.capabilities))
  const { open, prefill } = host
  const file = (mode: string) => () => announce('quorvin:dashboard-file-action', { mode })
  const action = (label: string, run: () => void, available: unknown = true) => ({
    label,
    run,
    available: Boolean(available),
  })
  const actions = [
    action('Create image', () => prefill('Generate an image of '), canMake['image_generation']),
    action('Create video', () => prefill('Create a video about '), canMake['video_generation']),
    action('Deep Research', () => announce('quorvin:select-deep-research')),
    action('Set Reminder', () => prefill('Set a reminder for ')),
    action('Upload File', file('upload'), isPhone),
    action('Read file', file('attach')),
    action('Search web', () => announce('quorvin:select-web-search')),
    action('Tutorials', () => open('tutorials')),
    action('Help Guide', () => open('help')),
    action('Prompt Library', () => announce('quorvin:open-prompt-library')),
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
