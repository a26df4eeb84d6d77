import type { ChatStore, SendInput } from './contract.ts'
import type { Conversation } from './conversation.ts'

/** Creates the functions that pass text and files from the engine to the composer. */
export function createComposerInputActions(
  conversation: Conversation,
): Pick<ChatStore, 'prefill' | 'prefillUserInput' | 'takePendingInput' | 'takeReturnedInputs'> {
  const { getState, setState } = conversation

  function insertIntoComposer(input: SendInput) {
    // Close the page of a folder, because it hides the composer.
    if (getState().view === 'folder') conversation.showChat()
    conversation.driveQuestion = null
    setState({ pendingInput: input })
  }

  return {
    prefillUserInput: insertIntoComposer,
    prefill(text, driveFile) {
      insertIntoComposer({ text, isPrepared: true })
      conversation.driveQuestion = driveFile ? { text, file: driveFile } : null
    },
    takePendingInput() {
      const { pendingInput } = getState()
      setState({ pendingInput: null })
      return pendingInput
    },
    takeReturnedInputs() {
      const { returnedInputs } = getState()
      setState({ returnedInputs: [] })
      return returnedInputs
    },
  }
}
