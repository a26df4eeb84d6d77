import { useMemo, type ReactNode } from 'react'
import { useStore } from 'zustand'
import type { PanelHost } from '../../kit/panels/index.ts'
import { leaveDesign, openDesign, startEditableLayout } from '../designs/openings/openings.ts'
import { isAnyBusy, type StudioCore } from './createStudio.ts'
import { StudioContext, type Studio } from './useStudio.ts'

interface StudioProviderProps extends Pick<Studio, 'scope' | 'threadId' | 'model'> {
  core: StudioCore
  host: PanelHost
  children: ReactNode
}

export function StudioProvider({ children, ...facts }: StudioProviderProps) {
  const { core, host, scope, threadId, model } = facts
  const work = useStore(core, (state) => state.work)
  const around = useMemo(() => {
    const { design, tell, offers, show, report, describe, isUnsaved } = core
    /** Where the panel covers the conversation it has to go; false when the user keeps it. */
    const makeRoom = () => !host.isNarrow() || host.close('creatives')
    const studio: Studio = {
      ...{ design, tell, offers, show, report, describe, isUnsaved },
      ...{ scope, threadId, model, host },
      busy: isAnyBusy(work),
      ask(text) {
        if (makeRoom()) host.prefill(text)
      },
      async submit(text) {
        await host.send(text)
        makeRoom()
      },
      openDesign: (id, how) => openDesign(core, id, how),
      startEditableLayout: (document, says) => startEditableLayout(core, document, says),
      leaveDesign: () => leaveDesign(core),
    }
    return { studio, core }
  }, [core, host, scope, threadId, model, work])
  return <StudioContext value={around}>{children}</StudioContext>
}
