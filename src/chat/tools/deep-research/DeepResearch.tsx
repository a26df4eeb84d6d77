import { useEffect, useState } from 'react'
import { lazyPanel, SidePanel, type SidePanelProps, PanelWorkspace } from '../../../kit/ui/index.ts'
import { recordOf } from '../../engine/background/research.ts'
import { useChatHost, useChatStore } from '../../useChat.tsx'
import { useResearch } from './useResearch.ts'

const DeepResearchPanel = lazyPanel(() => import('./DeepResearchPanel.tsx'))
const NoDetails = lazyPanel(() => import('./NoDetails.tsx'))

/** Follows one search of the open conversation, from its plan to its report. */
export function DeepResearch(props: SidePanelProps) {
  const { research } = useChatStore()
  const host = useChatHost()
  const state = useResearch()
  const { selected, cancelling, isSavingPdf, error } = state
  const record = recordOf(state, selected)
  const takesFocus = useIsAskedFor(props.isOpen)
  // Where it doesn't open by itself, whoever opens it goes on in it at once.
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

/** In the header, and on the card of a report. Menus keep their focus. */
const OPENERS = ':is(header, main) button'

/** Mostly it opens by itself and disturbs nobody; whoever presses a button for it goes on in it. */
function useIsAskedFor(isOpen: boolean): boolean {
  const [last, setLast] = useState({ isOpen: false, isAskedFor: false })
  if (last.isOpen !== isOpen)
    setLast({ isOpen, isAskedFor: isOpen && document.activeElement?.matches(OPENERS) === true })
  return last.isAskedFor
}
