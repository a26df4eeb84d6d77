/*
 * Asks for a typed confirmation, then sends the request that enables Confidential Mode. The typed
 * text controls only the danger button, while the action runner supplies the busy state and the
 * error for the dialog. After a successful response the cached models are dropped, the new status
 * goes to the owner and the dialog closes.
 */
import { useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import { Button, DialogFooter, Field, ModalDialog, ActionError } from '../../kit/ui/index.ts'
import { enableConfidentialMode, type ConfidentialStatus } from './confidentialMode.ts'

interface ConfidentialWarningProps {
  accountName: string
  onClose: () => void
  onEnabled: (status: ConfidentialStatus) => void
}

/**
 * Compared exactly with the input, so 'confirm' or a trailing space keeps the button disabled. The
 * request in confidentialMode.ts sends its own copy of this word, so changing it here doesn't
 * change what the service receives.
 */
const CONFIRMATION_WORD = 'CONFIRM'

/**
 * Dialog for turning on Confidential Mode. The user has to type a word to confirm, because this
 * can't be undone.
 */
export function EnableConfidentialModeDialog({
  accountName,
  onClose,
  onEnabled,
}: ConfidentialWarningProps) {
  const [input, setInput] = useState('')
  const action = useActionRunner()
  const enableConfidentialModeAndClose = () =>
    void action.run('enable', async () => {
      // If this rejects, none of the steps below run: the model cache stays, the owner hears
      // nothing and the dialog remains open with the typed word. A response without a status still
      // resolves, to one that has enabled set to true.
      const status = await enableConfidentialMode()
      // Clear the cached list of models, because some are no longer available.
      window.__qvModelsPromise = null
      onEnabled(status)
      onClose()
    })
  return (
    <ModalDialog
      icon="warning"
      title="This change is permanent and cannot be undone from this screen."
      size="small"
      busy={action.busy}
      onClose={onClose}
    >
      <div className="qv-settings-warning">
        <p>
          Confidential Mode is one-way by design: once your account’s data has been handled under
          these stricter rules, Quorvin does not silently loosen them. Disabling it later requires
          contacting Quorvin support and re-accepting standard processing terms.
        </p>
        <Field
          label={
            <>
              Type <strong>{CONFIRMATION_WORD}</strong> to enable Confidential Mode for{' '}
              {accountName}.
            </>
          }
        >
          {(control) => (
            <input
              {...control}
              autoComplete="off"
              value={input}
              onChange={(event) => setInput(event.target.value)}
            />
          )}
        </Field>
        <ActionError>{action.error}</ActionError>
        <DialogFooter>
          <Button disabled={action.busy} onClick={onClose}>
            Cancel
          </Button>
          <Button
            tone="danger"
            busy={action.busy}
            disabled={input !== CONFIRMATION_WORD}
            onClick={enableConfidentialModeAndClose}
          >
            {action.busy ? 'Enabling…' : 'Permanently Enable'}
          </Button>
        </DialogFooter>
      </div>
    </ModalDialog>
  )
}
