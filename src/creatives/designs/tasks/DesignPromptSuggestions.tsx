/*
 * Shows suggestions for the current page and turns the chosen one into a prompt in the chat. They
 * are disabled while the design is unsaved or has unsaved changes.
 */
import { DesignBrandKitButton } from '../../brands/picker/DesignBrandKitButton.tsx'
import { CreativeAsk } from '../../kit/CreativeAsk.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { getLastSelectedObject } from '../session/objects.ts'
import { createDesignPagePrompt, ANIMATE_PAGE, getPromptSuggestions } from './prompts.ts'

/** Suggestions for what the assistant can do with the current page. */
export function DesignPromptSuggestions() {
  const { prefillChat, busy, design, toast } = useStudio()
  const { revision, dirty, selectedObjectId } = useOpenDesignState((state) => ({
    revision: state.saved?.revision,
    dirty: state.dirty,
    selectedObjectId: getLastSelectedObject(state)?.id,
  }))
  // Reads the state at the time of the click, so the prompt describes the page as it is then. The
  // animation request additionally opens the section where its result will appear.
  const askAssistantAboutPage = (request: string) => {
    const text = createDesignPagePrompt(design.getState(), request)
    if (request === ANIMATE_PAGE) {
      design.showSection('Animation')
      toast(
        'Asked Quorvin to animate this page. The saved result will appear here when ready.',
        'info',
      )
    }
    prefillChat(text)
  }
  return (
    <CreativeAsk
      suggestions={getPromptSuggestions(revision ?? 0, selectedObjectId)}
      disabled={busy || dirty || revision === undefined}
      onAsk={askAssistantAboutPage}
      brandControl={<DesignBrandKitButton />}
    />
  )
}
