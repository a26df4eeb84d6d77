import { onAppEvent } from '../../lib/events.ts'
import type { PanelId } from '../../lib/panels.ts'
import { showChatAndNavigate } from '../panels/showChatAndNavigate.ts'
import { openPanelExclusive } from '../panels/openPanelExclusive.ts'
import type { Step } from './steps.ts'

declare global {
  interface Window {
    qvOpenContacts?: () => void
    qvOpenProfile?: () => void
    qvOpenRoutines?: () => void
  }
}

/**
 * Lets code without access to the app's state open panels: the phone app by global functions, and
 * other features by events.
 */
export const openOnRequest: Step = (app) => {
  const { panels } = app
  const createPanelOpener = (panel: PanelId) => () => panels.open(panel)
  const functions = {
    qvOpenContacts: createPanelOpener('contacts'),
    qvOpenProfile: createPanelOpener('profile'),
    qvOpenRoutines: createPanelOpener('routines'),
  }
  Object.assign(window, functions)
  if (window.QuorvinReceiptScanner?.hasPending()) panels.open('budget')

  return [
    () => {
      for (const name of Object.keys(functions)) Reflect.deleteProperty(window, name)
    },
    // Files from the phone app are attached to the next message, so show the composer.
    onAppEvent('quorvin:native-attachments', () => showChatAndNavigate(app, () => {})),
    onAppEvent('quorvin:open-receipts', createPanelOpener('budget')),
    onAppEvent('quorvin:open-creatives', () => openPanelExclusive(app, { panel: 'creatives' })),
    onAppEvent('quorvin:open-project-creative', ({ projectId, id, kind }) => {
      if (!isInteger(projectId) || !isInteger(id) || (kind !== 'brand' && kind !== 'design')) return
      openPanelExclusive(app, {
        panel: 'creatives',
        target: { selection: { projectId, id, kind } },
      })
    }),
  ]
}

const isInteger = (value: unknown): value is number => Number.isInteger(value)
