import { useMemo, type ReactNode } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { OwnHost } from '../../kit/panels/index.ts'
import {
  closeDesignIfConfirmed,
  openDesign,
  startEditableLayout,
} from '../designs/openings/openings.ts'
import type { StudioCore } from './createStudioCore.ts'
import { StudioContext, type Studio } from './useStudio.ts'

interface StudioProviderProps extends Pick<Studio, 'scope' | 'threadId' | 'model'> {
  core: StudioCore
  host: OwnHost
  children: ReactNode
}

export function StudioProvider(props: StudioProviderProps) {
  const { core, host, scope, threadId, model, children } = props
  const busy = useStore(core, () => core.isBusy())
  const studio = useMemo((): Studio => {
    const { design, toast, showTab, setTabStatus, describeTab } = core
    return {
      core,
      design,
      toast,
      showTab,
      setTabStatus,
      describeTab,
      scope,
      threadId,
      model,
      host,
      busy,
      prefillChat: host.prefillBeside,
      async sendToChat(text) {
        if (host.isAnswering())
          throw new Error('Wait for Quorvin to finish responding, then try again.')
        await host.sendMessage(text)
        // In a narrow window, the panel covers the conversation. Close the panel, so that the user
        // sees the assistant's response.
        if (host.isNarrow()) host.close('creatives')
      },
      openDesign: (id, options) => openDesign(core, id, options),
      startEditableLayout: (document, message) => startEditableLayout(core, document, message),
      leaveDesign: () => closeDesignIfConfirmed(core),
    }
  }, [core, host, scope, threadId, model, busy])
  return <StudioContext value={studio}>{children}</StudioContext>
}
