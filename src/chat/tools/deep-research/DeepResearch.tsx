import { useEffect, useState } from 'react'
import { lazyPanel, SidePanel, type SidePanelProps, PanelWorkspace } from '../../../kit/ui/index.ts'
import { recordOf } from '../../engine/background/research.ts'
import { useChatHost, useChatStore } from '../../useChat.tsx'
import { useResearch } from './useResearch.ts'

const DeepResearchPanel = lazyPanel(() => import('./DeepResearchPanel.tsx'))
const NoDetails = lazyPanel(() => import('./NoDetails.tsx'))

/**
 * The side panel that follows a research run of the open conversation, from its plan to its report.
 */
export function DeepResearch(props: SidePanelProps) {
  const { research } = useChatStore()
  const host = useChatHost()
  const state = useResearch()
  const { selected, cancelling, isSavingPdf, error } = state
  const record = recordOf(state, selected)
  const takesFocus = useIsAskedFor(props.isOpen)
  // On narrow screens, the panel only opens after a click. Load its code early, so that it appears
  // right away.
  useEffect(() => {
    if (selected) void DeepResearchPanel.load()
  }, [selected])
  return (
    <SidePanel {...props} takesFocus={takesFocus} resizeLabel="Resize Deep Research panel">
      {selected && (
        <PanelWorkspace
          panel="deep_research"
          isOpen={props.isOpen}
          selected={{ operation_id: selected }}
        >
          {record ? (
            <DeepResearchPanel
              research={record}
              isOpen={props.isOpen}
              cancelling={cancelling.includes(selected)}
              savingPdf={isSavingPdf}
              actionError={error}
              onClose={props.onClose}
              onCancel={(operation, summarize) =>
                void research.cancelResearch(operation, summarize)
              }
              onSavePdf={(operation) => void research.saveResearchPdf(operation)}
              onOpenFiles={() => {
                props.onClose()
                host.open('files', { origin: 'outputs' })
              }}
            />
          ) : (
            <NoDetails
              error={error}
              onRetry={() => void research.selectResearchOperation(selected)}
              onClose={props.onClose}
            />
          )}
        </PanelWorkspace>
      )}
    </SidePanel>
  )
}

/** Buttons in the header and on report cards move focus into the panel. Menus keep it. */
const OPENERS = ':is(header, main) button'

/**
 * Whether the user has opened the panel with a button, which moves focus into it. Usually it opens
 * automatically, and must not take focus.
 */
function useIsAskedFor(isOpen: boolean): boolean {
  const [last, setLast] = useState({ isOpen: false, isAskedFor: false })
  if (last.isOpen !== isOpen)
    setLast({ isOpen, isAskedFor: isOpen && document.activeElement?.matches(OPENERS) === true })
  return last.isAskedFor
}
