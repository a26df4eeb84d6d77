import { ChatModelPicker } from '../../chat/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import type { AccountState } from '../state/account.ts'
import { MenuSection } from './MenuSection.tsx'

const SLOW_MODELS = ['gpt-5.6-sol', 'claude-fable-5']

/**
 * Lets the user choose the AI model that answers in the chat. Hidden for users with the role
 * "client".
 */
export function ChatModelSection({ account: { role, model } }: { account: AccountState }) {
  if (role === 'client') return null
  return (
    <MenuSection id="right-settings" title="MODELS">
      <p className="qv-menu-note">Choose Your AI Model</p>
      <ChatModelPicker />
      {SLOW_MODELS.includes(model) && (
        <p className="qv-menu-note" data-tone="warning">
          <UiIcon name="clock" /> Deep reasoning model — complex questions may take longer
        </p>
      )}
    </MenuSection>
  )
}
