import { useState } from 'react'
import {
  Button,
  InlineConfirmation,
  HintText,
  ActionError,
  TextField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { object, textId } from '../../../../lib/read.ts'
import { ignoreResponseData } from '../createSiteConnection.ts'
import type { SectionProps } from './sections.ts'

interface AiConnectionProps extends SectionProps {
  isActive: boolean
}

/**
 * Both requests change the AI connection. Disconnecting again after a new code was created is
 * therefore a new request, and not a retry.
 */
const AI_CONNECTION_OPTIONS = { changedItem: 'AI' }

/**
 * Lets the user create a one-time code that connects the site's AI tools to the account, or
 * disconnect these tools.
 */
export function AiConnectionCodeSection({
  connection,
  action,
  toast,
  isActive,
}: AiConnectionProps) {
  const [code, setCode] = useState('')
  const createAiConnectionCode = () =>
    action.run('pair', async () => {
      setCode('')
      const response = await connection.update(
        'pair-code',
        {},
        object({ code: textId }),
        AI_CONNECTION_OPTIONS,
      )
      setCode(response.code)
    })
  return (
    <div className="qv-site-ai">
      <h4>AI connection</h4>
      {isActive && <HintText>Your account can use site AI tools.</HintText>}
      <Toolbar>
        <Button
          size="small"
          icon="link"
          busy={action.isBusy('pair')}
          disabled={action.busy}
          onClick={() => void createAiConnectionCode()}
        >
          {action.isBusy('pair') ? 'Creating code…' : 'Create connection code'}
        </Button>
        <InlineConfirmation
          question="Disconnect site AI? Your content stays available."
          confirmLabel="Disconnect site AI"
          recordName="Site AI"
          disabled={action.busy}
          onConfirm={async () => {
            await connection.update('disconnect', {}, ignoreResponseData, AI_CONNECTION_OPTIONS)
            setCode('')
            toast('Site AI disconnected.')
          }}
          trigger={(button) => (
            <Button tone="quiet" size="small" icon="ban" disabled={action.busy} {...button}>
              Disconnect site AI
            </Button>
          )}
        />
      </Toolbar>
      <ActionError>{action.getError('pair')}</ActionError>
      {code && (
        <div data-panel-private="">
          <TextField
            label="One-time code · expires in 10 minutes"
            readOnly
            value={code}
            onChange={() => {}}
            onFocus={({ currentTarget }) => currentTarget.select()}
          />
        </div>
      )}
    </div>
  )
}
