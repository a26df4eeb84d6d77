import { useMemo, useState } from 'react'
import { useLoadRecord } from '../../../kit/data/index.ts'
import type { Descriptor } from './records.ts'
import type { WorkspaceRequests } from './requests.ts'
import type { WorkspaceView } from './views.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface SampleViewOptions {
  config: Pick<WorkspaceConfig, 'provider' | 'lostAccessStatuses'>
  requests: WorkspaceRequests
  accountId: string
  /** Whether to load the sample records. */
  enabled: boolean
}

const FIRST_TYPE = 'rfis'

/**
 * Loads sample records, for a service that can't be connected yet. There is one view for each type
 * of record.
 */
export function useSampleView({ config, requests, accountId, enabled }: SampleViewOptions) {
  const { provider, lostAccessStatuses = [] } = config
  const [type, setType] = useState(FIRST_TYPE)
  const id = `preview:${type}`
  const snapshotLoad = useLoadRecord(
    ['integration workspace', provider, accountId, id],
    (signal) => requests.loadSample(type, signal),
    {
      enabled,
      lostStatuses: lostAccessStatuses,
      reloadOn: [provider, `${provider}_workspace`],
    },
  )
  const snapshot = snapshotLoad.data
  const view = useMemo<WorkspaceView>(() => {
    const descriptor = snapshot?.descriptor ?? { view: type }
    return {
      id,
      type: descriptor.view,
      descriptor,
      name: snapshot?.location_name ?? '',
      snapshot,
      isSample: true,
      accountId,
    }
  }, [id, type, snapshot, accountId])
  return {
    view,
    snapshotLoad,
    openByDescriptor: (descriptor: Descriptor) => setType(descriptor.view),
    /** There is no back button. */
    goBack: undefined,
  }
}
