import { isPhoneLayout } from '../ui/viewport.ts'
import { createObservations } from './observations.ts'
import { createPreviewHolder } from './preview.ts'
import { createSnapshots, type OpenPanel } from './snapshot.ts'
import { createTabRequests } from './tabRequests.ts'

// What the whole page shares, made here and nowhere else.
export const openPanels = new Set<OpenPanel>()
export const observations = createObservations()
export const preview = createPreviewHolder()
export const tabRequests = createTabRequests()
export const snapshots = createSnapshots({
  openPanels,
  observations,
  preview,
  isPhone: isPhoneLayout,
})
