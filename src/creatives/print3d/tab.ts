import { nativePlatform } from '../../lib/session.ts'
import { itemDraftKey } from '../items/createItemEditor.ts'
import { defineTab } from '../panel/defineTab.ts'
import { DIRECTION } from './typedKeys.ts'

export const print3d = defineTab({
  key: '3D & Print',
  load: () => import('./PrintStudio.tsx'),
  draftKey: itemDraftKey('cad'),
  typedKeys: [DIRECTION],
  offered: () => nativePlatform() !== 'ios',
})
