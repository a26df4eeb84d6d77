import type { ChatStore } from './contract.ts'
import { createChatEngine } from './createChatEngine.ts'
import { NO_FOLLOWUPS, NO_VOICE } from './defaultPorts.ts'
import type { ChatPorts } from './ports.ts'

/** Creates a chat engine for a test. Features that aren't in `ports` do nothing. */
export const createTestChatEngine = (ports: Partial<ChatPorts> = {}): ChatStore =>
  createChatEngine({ ...FAKE_PORTS, ...ports })

const noop = () => {}

/** Features that do nothing. */
export const FAKE_PORTS: ChatPorts = {
  getPanelContext: () => ({ context: '{}' }),
  flushObservations: () => Promise.resolve(),
  waitForPaint: () => Promise.resolve(),
  model: {
    getSelected: () => '',
    subscribe: () => noop,
    choose: noop,
    forSend: async () => '',
    startAutoRefresh: () => noop,
  },
  canShareLocation: () => false,
  handleUiEvent: noop,
  openBugReport: noop,
  isNarrow: () => true,
  reloadFiles: noop,
  createStepRewriter: () => (entry) => entry,
  voice: NO_VOICE,
  draftUploads: {
    retain: noop,
    release: noop,
    cancel: noop,
    waitForUploads: async (files) => ({ stored: [], notUploaded: files, failedUploads: [] }),
  },
  uploads: { shouldUploadFirst: async () => false, store: async () => [] },
  followups: {
    enabled: () => false,
    recordSentMessage: () => false,
    onMessageAccepted: noop,
    stop: noop,
    getRunStatus: async () => null,
    addRunsFromHistory: noop,
    getState: () => NO_FOLLOWUPS,
    subscribe: () => noop,
    send: async () => false,
    changeFollowup: async () => false,
    dismissError: noop,
    resendUnconfirmedFollowup: async () => true,
    discardUnconfirmedFollowup: noop,
    takeDeliveredText: () => '',
    startAutoRefresh: () => noop,
  },
}
