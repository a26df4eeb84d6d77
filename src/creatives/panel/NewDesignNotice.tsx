import { useEffect, useEffectEvent } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { Button, Notice } from '../../kit/ui/index.ts'
import { assistantResults } from '../results.ts'
import { useNewlyCreatedItem } from '../useNewlyCreatedItem.ts'
import { useOpenDesignState, useStudio } from './useStudio.ts'
import './new-design.css'

/**
 * Opens a design that the assistant has just created. If there are unsaved changes, shows a notice
 * with a button instead.
 */
export function NewDesignNotice() {
  const { scope, busy, openDesign, core } = useStudio()
  const openId = useOpenDesignState(({ saved }) => saved?.id)
  const isUnsaved = useStore(core, () => core.isUnsaved())
  const { result, dismiss } = useNewlyCreatedItem('creative_design', scope, openId)

  const openDesignAndDismissNotice = async (id: number) => {
    // A clickable mockup opens in its own tab. `openId` then doesn't change, so dismiss the notice
    // here.
    if (await openDesign(id)) dismiss()
  }
  const openAutomatically = useEffectEvent(openDesignAndDismissNotice)

  useEffect(() => {
    if (!result || busy || !assistantResults.isFirstUse(result, 'open design')) return
    const { document, gesture } = core.design.getState()
    const hasStoredDraft = !document && core.designDraft.exists()
    const isWritingBrief =
      core.getState().tab === 'Home' && core.keptTexts.read('design brief') !== ''
    const canOpenAutomatically = !core.isUnsaved() && !hasStoredDraft && !isWritingBrief && !gesture
    if (canOpenAutomatically) void openAutomatically(result.id)
  }, [core, result, busy])

  if (!result) return null
  return (
    <Notice
      tone="success"
      className="qv-new-design"
      onDismiss={dismiss}
      dismissLabel="Dismiss new design notice"
    >
      <strong>Quorvin saved “{result.title}”</strong>
      <span>
        {isUnsaved
          ? 'Save or finish your current draft, then open the new design.'
          : 'Open it to review the artwork and make your next change.'}
      </span>
      <Button
        size="small"
        disabled={busy || isUnsaved}
        onClick={() => void openDesignAndDismissNotice(result.id)}
      >
        Open new design
      </Button>
    </Notice>
  )
}
