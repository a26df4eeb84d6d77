import { listen } from '../../lib/events.ts'
import type { PanelId } from '../../lib/panels.ts'
import { goToChat } from '../panels/goToChat.ts'
import { openPanelExclusive } from '../panels/openPanelExclusive.ts'
import type { Step } from './steps.ts'

declare global {
  interface Window {
    qvOpenContacts?: () => void
    qvOpenProfile?: () => void
    qvOpenRoutines?: () => void
  }
}

/** Opens panels for those who know only the page: the phone shell, and other features' events. */
export const openOnRequest: Step = (app) => {
  const { panels } = app
  const opener = (panel: PanelId) => () => panels.open(panel)
  const functions = {
    qvOpenContacts: opener('contacts'),
    qvOpenProfile: opener('profile'),
    qvOpenRoutines: opener('routines'),
  }
  Object.assign(window, functions)
  if (window.QuorvinReceiptScanner?.hasPending()) panels.open('budget')

  return [
    () => {
      for (const name of Object.keys(functions)) Reflect.deleteProperty(window, name)
    },
    // They go to the next message: the composer shows them.
    listen('quorvin:native-attachments', () => goToChat(app, () => {})),
    listen('quorvin:open-receipts', opener('budget')),
    listen('quorvin:open-creatives', () => openPanelExclusive(app, { panel: 'creatives' })),
    listen('quorvin:open-project-creative', ({ projectId, id, kind }) => {
      if (!isInteger(projectId) || !isInteger(id) || (kind !== 'brand' && kind !== 'design')) return
      openPanelExclusive(app, {
        panel: 'creatives',
        target: { selection: { projectId, id, kind } },
      })
    }),
  ]
}

const isInteger = (value: unknown): value is number => Number.isInteger(value)
