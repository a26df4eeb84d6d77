import { useEffect, useState } from 'react'
import { lazyPanel, SidePanel, type SidePanelProps, PanelWorkspace } from '../../../kit/ui/index.ts'
import { findResearchRun } from '../../engine/background/findResearchRun.ts'
import { useChatHost, useChatStore } from '../../useChatState.tsx'
import { useDeepResearchState } from './useDeepResearchState.ts'

const DeepResearchPanel = lazyPanel(() => import('./DeepResearchPanel.tsx'))
const NoDetails = lazyPanel(() => import('./NoDetails.tsx'))

/**
 * The side panel that follows a research run of the open conversation, from its plan to its report.
 */
export function DeepResearchSidePanel(props: SidePanelProps) {
  const { research: researchActions } = useChatStore()
  const host = useChatHost()
  const state = useDeepResearchState()
  const { selectedId, cancelling, isSavingPdf, error } = state
  const selectedRun = findResearchRun(state, selectedId)
  const shouldTakeFocus = useIsOpenedByButton(props.isOpen)
  // On narrow screens, the panel only opens after a click. Load its code early, so that it appears
  // right away.
  useEffect(() => {
    if (selectedId) void DeepResearchPanel.load()
  }, [selectedId])
  return (
    <SidePanel {...props} takesFocus={shouldTakeFocus} resizeLabel="Resize Deep Research panel">
      {selectedId && (
        <PanelWorkspace
          panel="deep_research"
          isOpen={props.isOpen}
          selected={{ operation_id: selectedId }}
        >
          {selectedRun ? (
            <DeepResearchPanel
              research={selectedRun}
              isOpen={props.isOpen}
              isCancelling={cancelling.includes(selectedId)}
              savingPdf={isSavingPdf}
              actionError={error}
              onClose={props.onClose}
              onCancel={(operation, summarize) =>
                void researchActions.cancelResearch(operation, summarize)
              }
              onSavePdf={(operation) => void researchActions.saveResearchPdf(operation)}
              onOpenFiles={() => {
                props.onClose()
                host.open('files', { origin: 'outputs' })
              }}
            />
          ) : (
            <NoDetails
              error={error}
              onRetry={() => void researchActions.selectResearchOperation(selectedId)}
              onClose={props.onClose}
            />
          )}
        </PanelWorkspace>
      )}
    </SidePanel>
  )
}

/**
 * Matches the buttons in the header and on report cards. If the user opens the panel with one of
 * them, the focus moves into the panel. If they use a menu item, it doesn't.
 */
const OPENER_SELECTOR = ':is(header, main) button'

/**
 * Returns whether the user has opened the panel with a button. Only then does it get the focus,
 * because it usually opens automatically.
 */
function useIsOpenedByButton(isOpen: boolean): boolean {
  const [lastOpening, setLastOpening] = useState({ isOpen: false, isByButton: false })
  // Check this while the panel opens, because the panel may take the focus from the button.
  if (lastOpening.isOpen !== isOpen)
    setLastOpening({
      isOpen,
      isByButton: isOpen && document.activeElement?.matches(OPENER_SELECTOR) === true,
    })
  return lastOpening.isByButton
}
