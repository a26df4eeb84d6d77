import { nativePlatform } from '../../lib/session.ts'
import { getItemDraftKeyPrefix } from '../items/createCreativeItemEditor.ts'
import { defineTab, createStoredDraftAccess } from '../panel/defineTab.ts'

export const print3d = defineTab({
  key: '3D & Print',
  load: () => import('./PrintStudio.tsx'),
  draft: createStoredDraftAccess(getItemDraftKeyPrefix('cad')),
  isSupported: () => nativePlatform() !== 'ios',
})
