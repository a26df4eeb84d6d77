import { nativePlatform } from '../../lib/session.ts'
import { getItemDraftKeyPrefix } from '../items/createCreativeItemEditor.ts'
import { defineTab, createDraftStorage } from '../panel/defineTab.ts'

export const print3d = defineTab({
  key: '3D & Print',
  load: () => import('./PrintStudio.tsx'),
  draft: createDraftStorage(getItemDraftKeyPrefix('cad')),
  isSupported: () => nativePlatform() !== 'ios',
})
