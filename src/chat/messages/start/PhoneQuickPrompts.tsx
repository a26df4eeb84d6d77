import { DashboardSettingsButton, QuickActionsGrid, type QuickAction } from '../../../home/index.ts'
import { useIsPhone } from '../../../kit/ui/index.ts'

/** What is missing can't be done here, and isn't offered. */
interface PhoneQuickPromptsProps {
  canCreateImage: boolean
  canCreateVideo: boolean
  /** Puts a text into the composer without sending it. */
  onPrefill: (text: string) => void
  onWebSearch: () => void
  onDeepResearch: () => void
  onReadFile: () => void
  onUploadFile: () => void
  onOpenTutorials?: (() => void) | undefined
  onOpenHelpGuide?: (() => void) | undefined
  onOpenPromptLibrary?: (() => void) | undefined
  onConfigure?: (() => void) | undefined
}

/** Common requests, to begin a conversation with. */
export function PhoneQuickPrompts(props: PhoneQuickPromptsProps) {
  const isPhone = useIsPhone()
  const { onPrefill, onConfigure } = props
  const action = (label: string, run: (() => void) | undefined, available = true): QuickAction => ({
    label,
    run: run ?? (() => {}),
    available: available && run !== undefined,
  })
  const actions = [
    action('Create image', () => onPrefill('Generate an image of '), props.canCreateImage),
    action('Create video', () => onPrefill('Create a video about '), props.canCreateVideo),
    action('Deep Research', props.onDeepResearch),
    action('Set Reminder', () => onPrefill('Set a reminder for ')),
    action('Upload File', props.onUploadFile, isPhone),
    action('Read file', props.onReadFile),
    action('Search web', props.onWebSearch),
    action('Tutorials', props.onOpenTutorials),
    action('Help Guide', props.onOpenHelpGuide),
    action('Prompt Library', props.onOpenPromptLibrary),
  ]
  return (
    <section aria-label="Quick Actions" data-qv-new-chat-phone={isPhone || undefined}>
      <QuickActionsGrid
        actions={actions}
        headerAction={onConfigure && <DashboardSettingsButton onClick={onConfigure} />}
      />
    </section>
  )
}
