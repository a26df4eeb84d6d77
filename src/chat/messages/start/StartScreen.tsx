import { UiIcon } from '../../../kit/icons/index.ts'
import { announce } from '../../../lib/events.ts'
import { useChat, useChatHost, useChatStore } from '../../useChat.tsx'
import { PhoneQuickPrompts } from './PhoneQuickPrompts.tsx'
import './start.css'

/** What an empty conversation offers. Each new one comes in softly. */
export function StartScreen() {
  const { prefill } = useChatStore()
  const { offers, open } = useChatHost()
  const start = useChat(({ startView, startRevision }) => `${startView} ${startRevision}`)
  return (
    <div key={start} className="qv-start">
      <h1>
        <UiIcon name="settings" />
        How Can I Help?
      </h1>
      <p>Try one of these, or just type anything.</p>
      <PhoneQuickPrompts
        canCreateImage={false}
        canCreateVideo={false}
        onPrefill={prefill}
        onWebSearch={() => announce('quorvin:select-web-search')}
        onDeepResearch={() => announce('quorvin:select-deep-research')}
        onReadFile={() => announce('quorvin:dashboard-file-action', { mode: 'attach' })}
        onUploadFile={() => announce('quorvin:dashboard-file-action', { mode: 'upload' })}
        onOpenTutorials={offers('tutorials') ? () => open('tutorials') : undefined}
        onOpenHelpGuide={offers('help') ? () => open('help') : undefined}
        onOpenPromptLibrary={
          offers('prompt_library') ? () => announce('quorvin:open-prompt-library') : undefined
        }
      />
    </div>
  )
}
